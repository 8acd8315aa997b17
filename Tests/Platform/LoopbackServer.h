#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>

// Answers every HTTP request on a free loopback port with the same response.
class LoopbackServer {
 public:
    // The status may be followed by further header lines.
    LoopbackServer(const std::string& status, const std::string& body)
        : m_Response("HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
                     "\r\n\r\n" + body) {
        m_Address.sin_family = AF_INET;
        m_Address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof m_Address;
        sockaddr* address = reinterpret_cast<sockaddr*>(&m_Address);
        if (bind(m_Socket, address, size) == 0 && listen(m_Socket, 1) == 0)
            getsockname(m_Socket, address, &size);
        m_Thread = std::thread([this] { Serve(); });
    }
    ~LoopbackServer() {
        shutdown(m_Socket, SHUT_RDWR);
        m_Thread.join();
        close(m_Socket);
    }

    std::string GetURL() const {
        return "http://127.0.0.1:" + std::to_string(ntohs(m_Address.sin_port)) + "/";
    }

 private:
    void Serve() const {
        for (int client; (client = accept(m_Socket, nullptr, nullptr)) >= 0; close(client)) {
            std::string request;
            for (char byte; !request.ends_with("\r\n\r\n") && read(client, &byte, 1) == 1;) request += byte;
            send(client, m_Response.data(), m_Response.size(), MSG_NOSIGNAL);
        }
    }

    const std::string m_Response;
    const int m_Socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in m_Address = {};
    std::thread m_Thread;
};
