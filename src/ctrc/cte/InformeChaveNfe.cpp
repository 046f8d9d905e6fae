#include "ctrc/cte/InformeChaveNfe.h"

#include "base/rotinas.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"
#include "issuing/DMCTE.h"

TfrmInformeChaveNfe::TfrmInformeChaveNfe(TDMCTE &DMCTE)
{
    Titulo("Informe a chave da Nfe");
    Conteudo.row(edtChaveNfe.label("Faça a Leitura do código de barras da NFe ou digite manualmente").width(56));
    Botao(btnImportarPorXML.hint("Importar Dados por XML").action("Importar", "importar", [this, &DMCTE] {
        if (!DMCTE.ImportarNFeXML(edtChaveNfe.text())) return;
        Message::warning("NFe Importada ");
        accept();
    }));
    Botao(btnImprimir.action("&Imprimir", "imprimir", [this, &DMCTE] { DMCTE.ImprimirNfe(edtChaveNfe.text()); }));
    // A bar code reader ends with Enter, and the next nota may be read at once. "Importar" fetches a missing file.
    edtChaveNfe.onKey([this](int &key) {
        if (key != u'\r' || !TemArquivo()) return;
        key = 0;
        accept();
    });
    FormCreate();
}

void TfrmInformeChaveNfe::BtGravarClick()
{
    if (const QString objecao = Objecao(edtChaveNfe.text()); !objecao.isEmpty()) edtChaveNfe.refuse(objecao);
    else accept();
}

QString TfrmInformeChaveNfe::Objecao(const QString &chave)
{
    const QString digitos = SoNumeros(chave);
    const bool inteira = digitos.size() == 44;
    if (inteira && ModeloDaChave(digitos) != u"55") return "Esta chave não é de uma NFe (modelo 55)";
    if (QFile::exists(Arquivos::NFe(digitos))) return {};
    if (!inteira) return "A chave tem 44 dígitos. Aqui há " + QString::number(digitos.size()) + ": confira-a";
    if (DigitoChaveModulo11(digitos.first(43)) != DigitoDaChave(digitos))
        return "A chave tem um dígito errado: confira-a";
    // Who reads several has the next one in his hand by now.
    const QString nota = QString::number(digitos.mid(25, 9).toLongLong());
    return "Xml Não Encontrado: NFe " + nota + "\r\n\r\nO botão \"Importar\" busca o arquivo na Receita.";
}

bool TfrmInformeChaveNfe::TemArquivo() const { return QFile::exists(Arquivos::NFe(SoNumeros(edtChaveNfe.text()))); }
