// The made-up carrier with its months of business, and MARIA as its first user.
#pragma once

#include "../app/programa.h"

#include <filesystem>

class NaDemonstracao : public Programa
{
public:
    NaDemonstracao()
    {
        instalaEm(banco);
        trabalhaEm(banco);
    }

    void instalaEm(TestDatabase &pasta)
    {
        using enum std::filesystem::copy_options;
        dados.Desconecta();
        pasta.connection.close();
        std::filesystem::copy(inBuild("tests/program/demo").toStdString(), pasta.folder().toStdString(),
                              recursive | overwrite_existing);
    }
    void trabalhaEm(TestDatabase &pasta)
    {
        dados.Desconecta();
        Paths::setProgramFolder(pasta.folder());
        Settings::reload();
        dados.DefineEnderecos(IniConf::le());
        if (!dados.UserControl1->TemUsuarios()) dados.UserControl1->CriaAdministrador("MARIA", "MARIA", "ABC", 1);
        dados.AbreTabelas();
        dados.qrUsuario.locate("LOGIN", "MARIA");
        QDir().mkpath(PastaTemporaria);
    }
};
