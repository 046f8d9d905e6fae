#include "ctrc/cte/InformeChaveNfe.h"

#include "base/rotinas.h"
#include "issuing/DMCTE.h"

TfrmInformeChaveNfe::TfrmInformeChaveNfe(TDMCTE &DMCTE) : m_DMCTE(DMCTE)
{
    Titulo("Informe a chave da Nfe");
    Conteudo.row(edtChaveNfe.label("Faça a Leitura do código de barras da NFe ou digite manualmente").width(56));
    Botao(btnImportarPorXML.hint("Importar Dados por XML").action("Importar", "importar", [this] {
        if (!m_DMCTE.ImportarNFeXML(edtChaveNfe.text())) return;
        Message::warning("NFe Importada ");
        accept();
    }));
    Botao(btnImprimir.action("&Imprimir", "imprimir", [this] { m_DMCTE.ImprimirNfe(edtChaveNfe.text()); }));
    // A bar code reader ends with Enter, and the next nota may be read at once. "Importar" fetches a missing file.
    edtChaveNfe.onKey([this](int &key) {
        if (key != u'\r' || !Carrega()) return;
        key = 0;
        accept();
    });
    FormCreate();
}

bool TfrmInformeChaveNfe::Carrega() { return m_DMCTE.NFe_Carregar(SoNumeros(edtChaveNfe.text())); }

void TfrmInformeChaveNfe::BtGravarClick()
{
    if (Carrega()) accept();
    else edtChaveNfe.refuse("Xml Não Encontrado\r\n\r\nO botão \"Importar\" busca o arquivo na Receita.");
}
