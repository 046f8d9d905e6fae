#include "dfe/leiautedfe.h"

void LeiauteDFe::indicador(QAnyStringView id, QAnyStringView tag, TIndicador &valor, QAnyStringView descricao)
{
    if (lendo()) {
        QString texto;
        ler(tag, texto);
        valor = texto == u"1" ? TIndicador::tiSim : TIndicador::tiNao;
    } else if (valor == TIndicador::tiSim) {
        campo(tcStr, id, tag, 1, 1, 0, valor, descricao);
    }
}

void LeiauteDFe::momento(QAnyStringView id, QAnyStringView tag, QDateTime &valor, bool comFuso, int cUF,
                         QAnyStringView descricao)
{
    if (comFuso) dataHoraUF(id, tag, valor, SiglaUFDeCodigo(cUF), descricao);
    else campo(tcDatHor, id, tag, 19, 19, 1, valor, descricao);
}

void LeiauteDFe::lacres(const char *tag, QAnyStringView id, QAnyStringView idLacre, TLacreCollection &lacres,
                        const char *limite, QAnyStringView descricao)
{
    for (auto &lacre : lista(tag, id, lacres, limite, descricao))
        campo(tcStr, idLacre, "nLacre", 1, 20, 1, lacre.nLacre, "Número dos Lacres");
}

void LeiauteDFe::unidadesDeTransporte(int id, TinfUnidTranspCollection &unidades)
{
    for (auto &unidade : lista("infUnidTransp", Id(id), unidades)) {
        campo(tcStr, Id(id + 1), "tpUnidTransp", 1, 1, 1, unidade.tpUnidTransp, "Tipo de Unidade de Transporte");
        campo(tcStr, Id(id + 2), "idUnidTransp", 1, 20, 1, unidade.idUnidTransp,
              "Identificação da Unidade de Transporte");
        lacres("lacUnidTransp", Id(id + 3), Id(id + 4), unidade.lacUnidTransp);
        unidadesDeCarga(id + 5, unidade.infUnidCarga);
        campo(tcDe2, Id(id + 11), "qtdRat", 1, 5, 0, unidade.qtdRat, "Quantidade Rateada");
    }
}

void LeiauteDFe::unidadesDeCarga(int id, TinfUnidCargaCollection &unidades)
{
    for (auto &unidade : lista("infUnidCarga", Id(id), unidades)) {
        campo(tcStr, Id(id + 1), "tpUnidCarga", 1, 1, 1, unidade.tpUnidCarga, "Tipo de Unidade de Carga");
        campo(tcStr, Id(id + 2), "idUnidCarga", 1, 20, 1, unidade.idUnidCarga, "Identificação da Unidade de Carga");
        lacres("lacUnidCarga", Id(id + 3), Id(id + 4), unidade.lacUnidCarga);
        campo(tcDe2, Id(id + 5), "qtdRat", 1, 5, 0, unidade.qtdRat, "Quantidade Rateada");
    }
}

void LeiauteDFe::autXML(int id, TautXMLCollection &autorizados, QAnyStringView descricao)
{
    for (auto &autorizado : lista("autXML", Id(id), autorizados, "10", descricao))
        cnpjCpf(Id(id + 1), Id(id + 2), autorizado.CNPJCPF);
}

void LeiauteDFe::infRespTec(TinfRespTec &responsavel, bool escrever)
{
    const auto g = grupo("infRespTec", "#081", escrever && !responsavel.CNPJ.isEmpty());
    if (!g) return;
    cnpj("#82", responsavel.CNPJ);
    campo(tcStr, "#083", "xContato", 2, 60, 1, responsavel.xContato, "Nome do Contato");
    campo(tcStr, "#084", "email", 6, 60, 1, responsavel.email, "Endereço de e-mail");
    campo(tcStr, "#085", "fone", 7, 12, 1, responsavel.fone, "Telefone");
    if (se(responsavel.idCSRT != 0)) {
        campo(tcInt, "#086", "idCSRT", 3, 3, 1, responsavel.idCSRT,
              "Identificador CSRT - Código de Segurança do Responsável Técnico");
        campo(tcStr, "#087", "hashCSRT", 28, 28, 1, responsavel.hashCSRT,
              "Hash do CSRT - Código de Segurança do Responsável Técnico");
    }
}
