// Work for the end of a block, however the block ends. What fails there is noted and goes no further: thrown out of a
// destructor it would end the program. Use it instead of qScopeGuard wherever a dataset is touched, for each of its
// readers may ask the server.
//
//     const AtEnd tidy([this] { qrItens.cancel(); });
#pragma once

#include <QtGlobal>

#include <exception>
#include <functional>

class AtEnd
{
public:
    explicit AtEnd(std::function<void()> work) : m_work(std::move(work)) {}
    AtEnd(const AtEnd &) = delete;
    AtEnd &operator=(const AtEnd &) = delete;
    ~AtEnd()
    {
        try {
            if (m_work) m_work();
        } catch (const std::exception &error) {
            qWarning("at the end: %s", error.what());
        }
    }
    void dismiss() { m_work = nullptr; }

private:
    std::function<void()> m_work;
};
