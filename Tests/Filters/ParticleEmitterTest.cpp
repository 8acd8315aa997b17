#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Filters/Particles/EllipsoidParticleEmitter.h"
#include "Runtime/Filters/Particles/ParticleAnimator.h"
#include "Runtime/Math/Random.h"
#include "Tests/Camera/SceneFixture.h"
#include "Tests/Math/Near.h"

class ParticleEmitterTest : public SceneTest {
 protected:
    void SetUp() override {
        SceneTest::SetUp();
        m_Emitter = &Make<EllipsoidParticleEmitter>();
    }

    static void Run(ParticleEmitter& emitter, double seconds, double frame) {
        for (double time = 0; time < seconds - frame / 2; time += frame) {
            PassTime(frame);
            emitter.Update();
        }
    }
    static void PassTime(double seconds) {
        GetTimeManager().SetTime(GetTimeManager().GetCurrentTime() + seconds);
    }
    ParticleAnimator& AddAnimator() {
        ParticleAnimator* animator = NewObject<ParticleAnimator>();
        m_Emitter->GetGameObject()->AttachComponent(*animator);
        return *animator;
    }

    EllipsoidParticleEmitter* m_Emitter = nullptr;
};

TEST_F(ParticleEmitterTest, LimitsTheCountToItsSettings) {
    // A particle every other frame.
    m_Emitter->minEmission = m_Emitter->maxEmission = 5;
    Run(*m_Emitter, 1, 0.1);
    EXPECT_EQ(m_Emitter->GetParticleCount(), 5);
    // Without an animator they never die, but their number is still limited.
    m_Emitter->minEmission = m_Emitter->maxEmission = 50;
    Run(*m_Emitter, 10, 0.1);
    EXPECT_EQ(m_Emitter->GetParticleCount(), 151);
    // The count is about the same when an animator removes the old ones.
    AddAnimator();
    Run(*m_Emitter, 10, 0.1);
    EXPECT_NEAR(m_Emitter->GetParticleCount(), 145, 6);

    m_Emitter->SetEmit(false);
    Run(*m_Emitter, 3.2, 0.1);
    EXPECT_EQ(m_Emitter->GetParticleCount(), 0);
}

TEST_F(ParticleEmitterTest, SurvivesExtremeSettings) {
    m_Emitter->AddParticles(-3);
    EXPECT_EQ(m_Emitter->GetParticleCount(), 0);
    m_Emitter->AddParticles(INT32_MAX);
    EXPECT_EQ(m_Emitter->GetParticleCount(), 16250);
    m_Emitter->EmitParticle({}, {}, 1, 1, {});
    EXPECT_EQ(m_Emitter->GetParticleCount(), 16250);
    m_Emitter->ClearParticles();

    AddAnimator();
    for (const float value : {-1e30f, 1e30f, std::numeric_limits<float>::infinity(), 0.0f}) {
        m_Emitter->minEmission = m_Emitter->maxEmission = value;
        m_Emitter->minEnergy = m_Emitter->maxEnergy = value;
        Run(*m_Emitter, 0.3, 0.1);
        EXPECT_LE(m_Emitter->GetParticleCount(), 16250) << value;
    }
}

TEST_F(ParticleEmitterTest, RecoversFromAnAbsurdEmissionRate) {
    for (const float rate : {NAN, INFINITY, -INFINITY, 1e30f, -1e30f}) {
        m_Emitter->minEmission = m_Emitter->maxEmission = rate;
        Run(*m_Emitter, 0.1, 0.1);
        m_Emitter->ClearParticles();
        m_Emitter->minEmission = m_Emitter->maxEmission = 10;
        Run(*m_Emitter, 1, 0.1);
        EXPECT_NEAR(m_Emitter->GetParticleCount(), 10, 1) << rate;
    }
}

TEST_F(ParticleEmitterTest, ParticlesInheritItsVelocity) {
    m_Emitter->emitterVelocityScale = 0.5f;
    m_Emitter->localVelocity = {0, 3, 0};
    Run(*m_Emitter, 0.1, 0.1);
    Transform& transform = *FindSibling<Transform>(*m_Emitter);
    transform.SetRotation(QuaternionFromAxisAngle(Vector3f::zAxis, kPI / 2));
    transform.SetPosition({1, 0, 0});
    m_Emitter->ClearParticles();
    Run(*m_Emitter, 0.1, 0.1);
    EXPECT_TRUE(IsNear(m_Emitter->AccessParticles().data[0].velocity, {5 - 3, 0, 0}, 1e-4f));

    // A clip that animates the emitter's settings changes nothing about that.
    transform.SetPosition({2, 0, 0});
    m_Emitter->ClearParticles();
    m_Emitter->OnDataReady(kDataReadyAtRunTime);
    Run(*m_Emitter, 0.1, 0.1);
    EXPECT_TRUE(IsNear(m_Emitter->AccessParticles().data[0].velocity, {5 - 3, 0, 0}, 1e-4f));

    // Emission was off during the jump.
    m_Emitter->SetEmit(false);
    transform.SetPosition({100, 0, 0});
    m_Emitter->ClearParticles();
    m_Emitter->SetEmit(true);
    Run(*m_Emitter, 0.1, 0.1);
    EXPECT_TRUE(IsNear(m_Emitter->AccessParticles().data[0].velocity, {-3, 0, 0}, 1e-4f));

    // In local space it does not follow the game object's way.
    m_Emitter->useWorldSpace = false;
    Run(*m_Emitter, 0.1, 0.1);
    m_Emitter->useWorldSpace = true;
    m_Emitter->ClearParticles();
    Run(*m_Emitter, 0.1, 0.1);
    EXPECT_TRUE(IsNear(m_Emitter->AccessParticles().data[0].velocity, {-3, 0, 0}, 1e-4f));
}

// Random numbers are drawn in a fixed order, so particles look the same in every run.
TEST_F(ParticleEmitterTest, DrawsItsRandomNumbersInOrder) {
    // The size reveals the last of a particle's ten random numbers. Two of them determine the generator's
    // state.
    constexpr int kNumbersPerParticle = 10;
    m_Emitter->minSize = 0;
    m_Emitter->maxSize = 32767;
    m_Emitter->minEnergy = 0;
    m_Emitter->maxEnergy = 1000;
    m_Emitter->localVelocity = {2, 0, 0};
    m_Emitter->rndVelocity = {1, 2, 3};
    PassTime(0.5);
    m_Emitter->AddParticles(4);
    const Particles& particles = m_Emitter->AccessParticles();
    const auto getLastNumber = [&](size_t i) {
        return 32767 - static_cast<uint32_t>(std::lround(particles.data[i].size));
    };
    const auto gives = [&](Rand rand, size_t particle) {
        for (int i = 1; i < kNumbersPerParticle; ++i) rand.Get();
        return rand.Get() == getLastNumber(particle);
    };
    Rand rand;
    bool isFound = false;
    for (uint32_t unknown = 0; unknown < 1 << 17 && !isFound; ++unknown) {
        rand.state = unknown >> 16 << 31 | getLastNumber(0) << 16 | (unknown & 0xffff);
        Rand later = rand;
        for (int i = 0; i < kNumbersPerParticle; ++i) later.Get();
        isFound = gives(rand, 1) && gives(later, 2);
    }
    ASSERT_TRUE(isFound);

    const ParticleData& particle = particles.data[1];
    EXPECT_EQ(particle.energy, SecondsToEnergy(1000 * (1 - rand.GetFloat()) + 0.5f) + 1);
    Vector3f position = Vector3f{2, 0, 0} * (0.5f * (1 - rand.GetFloat()));
    rand.Get();  // the emitter has not moved
    position += RandomPointBetweenEllipsoid(rand, {1, 1, 1}, 0);
    EXPECT_TRUE(IsNear(particles.positions[1], position));
    const Vector3f velocity = Vector3f{2, 0, 0} + RandomPointInsideEllipsoid(rand, {1, 2, 3});
    EXPECT_TRUE(IsNear(particle.velocity, velocity));
}

// ---- The animator

TEST_F(ParticleEmitterTest, ForcesAndGrowthDoNotDependOnTheFrameRate) {
    ParticleAnimator& animator = AddAnimator();
    m_Emitter->SetEmit(false);
    animator.damping = 0.5f;
    animator.sizeGrow = 1;
    for (const double frame : {0.5, 0.01}) {
        m_Emitter->ClearParticles();
        m_Emitter->EmitParticle({}, {8, 0, 0}, 1, 10, {});
        Run(*m_Emitter, 1, frame);
        const ParticleData& particle = m_Emitter->AccessParticles().data[0];
        EXPECT_NEAR(particle.velocity.x, 4, 1e-3f);
        EXPECT_NEAR(particle.size, 2, 1e-3f);
        EXPECT_NEAR(particle.energy, 9 * 1024, 2);
    }
    // Negative values have no fractional powers.
    animator.damping = animator.sizeGrow = -2;
    Run(*m_Emitter, 0.1, 0.1);
    EXPECT_EQ(m_Emitter->AccessParticles().data[0].velocity, Vector3f::zero);
    EXPECT_EQ(m_Emitter->AccessParticles().data[0].size, 0);
}

TEST_F(ParticleEmitterTest, ShortFramesAddUpToAge) {
    AddAnimator();
    m_Emitter->SetEmit(false);
    m_Emitter->EmitParticle({}, {}, 1, 1, {});
    const ParticleEnergy& energy = m_Emitter->AccessParticles().data[0].energy;
    Run(*m_Emitter, 0.0005, 0.0005);
    EXPECT_EQ(energy, 1025);
    Run(*m_Emitter, 0.4995, 0.0005);
    EXPECT_NEAR(energy, 513, 1);
    // The last unit is gone: it dies.
    PassTime(static_cast<double>(energy) / 1024 + 0.0001);
    m_Emitter->Update();
    EXPECT_EQ(m_Emitter->GetParticleCount(), 0);
}

TEST_F(ParticleEmitterTest, ColorsRunFromBirthToDeath) {
    ParticleAnimator& animator = AddAnimator();
    animator.SetColorAnimation(
        {{{0, 0, 0, 255}, {100, 0, 0, 255}, {200, 0, 0, 255}, {0, 0, 0, 255}, {0, 200, 0, 255}}});
    m_Emitter->SetEmit(false);
    m_Emitter->maxEnergy = 4;
    const struct {
        float energy;
        ColorRGBA32 color;
    } cases[] = {{9, {0, 0, 0, 255}},      {4, {0, 0, 0, 255}}, {3.5f, {50, 0, 0, 255}},
                 {2, {200, 0, 0, 255}},    {1, {0, 0, 0, 255}}, {0.25f, {0, 150, 0, 255}},
                 {0.01f, {0, 198, 0, 255}}};
    for (const auto& [energy, color] : cases) m_Emitter->EmitParticle({}, {}, 1, energy, {});
    PassTime(0.001);
    m_Emitter->Update();
    for (size_t i = 0; i < std::size(cases); ++i) {
        const ColorRGBA32 color = m_Emitter->AccessParticles().data[i].color;
        EXPECT_NEAR(color.r, cases[i].color.r, 1) << cases[i].energy;
        EXPECT_NEAR(color.g, cases[i].color.g, 1) << cases[i].energy;
    }
    // Every living particle has the colour of full energy.
    m_Emitter->maxEnergy = 0;
    PassTime(0.001);
    m_Emitter->Update();
    for (const ParticleData& particle : m_Emitter->AccessParticles().data) EXPECT_LE(particle.color.r, 1);
}
