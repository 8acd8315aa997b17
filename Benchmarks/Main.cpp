#include <benchmark/benchmark.h>

#include <vector>

// Reports the median of five runs, unless the command line says otherwise.
int main(int argumentCount, char** arguments) {
    char repetitions[] = "--benchmark_repetitions=5";
    char onlyAggregates[] = "--benchmark_report_aggregates_only=true";
    std::vector<char*> all = {arguments[0], repetitions, onlyAggregates};
    all.insert(all.end(), arguments + 1, arguments + argumentCount);

    int count = static_cast<int>(all.size());
    all.push_back(nullptr);
    benchmark::Initialize(&count, all.data());
    if (benchmark::ReportUnrecognizedArguments(count, all.data())) return 1;
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
