// Pages are laid out and shown by Qt. A test program without windows that prints includes this, and has an application.
#pragma once

#include <QApplication>
#include <gtest/gtest.h>

#include <clocale>

class PrintingApplication : public testing::Environment
{
    int m_count = 1;
    char m_name[5] = "test";
    char *m_arguments[2] = {m_name, nullptr};
    std::unique_ptr<QApplication> m_application;
    void SetUp() override
    {
        if (!QCoreApplication::instance()) m_application = std::make_unique<QApplication>(m_count, m_arguments);
        setlocale(LC_NUMERIC, "C"); // as the program's own does
    }
    void TearDown() override { m_application.reset(); }
};
inline const auto *const printingApplication = testing::AddGlobalTestEnvironment(new PrintingApplication);
