// What the tests of exchanges share: a program folder for one test, in which the authority of the test servers is
// trusted, and the words of a refusal.
#pragma once

#include "autoridade.h"
#include "base/paths.h"
#include "dfe/certificados.h"
#include "dfe/excecao.h"
#include "folders.h"

#include <QFile>
#include <QTemporaryDir>

template <class Acao> std::string erroDe(Acao &&acao)
{
    try {
        acao();
    } catch (const EBrDFeException &erro) {
        return erro.what();
    }
    return "nenhum erro";
}

class PastaDoPrograma
{
public:
    PastaDoPrograma()
    {
        Paths::setProgramFolder(m_pasta.path());
        gravar("Autoridades.pem", Autoridade::padrao().pem());
    }

    QString arquivo(const QString &nome) const { return m_pasta.filePath(nome); }
    QString gravar(const QString &nome, const QByteArray &conteudo) const
    {
        QFile file(arquivo(nome));
        if (file.open(QIODevice::WriteOnly)) file.write(conteudo);
        return file.fileName();
    }
    QByteArray ler(const QString &nome) const { return contentOf(arquivo(nome)); }

private:
    QTemporaryDir m_pasta;
};
