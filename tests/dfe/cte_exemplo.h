// An ordinary road CT-e, 3.00, as its writer would write it: something real to sign, validate and measure.
#pragma once

#include "dfe/chave.h"
#include "dfe/gerador.h"
#include "dfe/signature.h"

namespace Exemplo {

inline const QString espacoCTe = QStringLiteral("http://www.portalfiscal.inf.br/cte");

inline void endereco(TGerador &g, const char *grupo, const char *rua, int municipio, const char *cidade, const char *uf)
{
    TGerador::Grupo ender(g, grupo, "#119");
    g.wCampo(tcStr, "#120", "xLgr", 2, 255, 1, rua, "Logradouro");
    g.wCampo(tcStr, "#121", "nro", 1, 60, 1, "1500", "Número");
    g.wCampo(tcStr, "#122", "xCpl", 1, 60, 0, "Galpão 3", "Complemento");
    g.wCampo(tcStr, "#123", "xBairro", 2, 60, 1, "Distrito Industrial", "Bairro");
    g.wCampo(tcInt, "#124", "cMun", 7, 7, 1, municipio, "Código do Município");
    g.wCampo(tcStr, "#125", "xMun", 2, 60, 1, cidade, "Nome do Município");
    g.wCampo(tcInt, "#126", "CEP", 8, 8, 0, 1310100, "CEP");
    g.wCampo(tcStr, "#127", "UF", 2, 2, 1, uf, "Sigla da UF");
    if (qstrcmp(grupo, "enderEmit") == 0) return;
    g.wCampo(tcInt, "#128", "cPais", 1, 4, 0, 1058, "Código do país");
    g.wCampo(tcStr, "#129", "xPais", 1, 60, 0, "BRASIL", "Nome do país");
}

inline void parte(TGerador &g, const char *grupo, const char *ender, const QString &cnpj, const char *nome)
{
    TGerador::Grupo p(g, grupo, "#112");
    g.wCampoCNPJCPF("#113", "#114", cnpj);
    g.wCampo(tcStr, "#115", "IE", 0, 14, 0, "110042490114", "Inscrição Estadual");
    g.wCampo(tcStr, "#116", "xNome", 2, 60, 1, nome, "Razão Social");
    g.wCampo(tcStr, "#118", "fone", 7, 12, 0, "1133334444", "Telefone");
    endereco(g, ender, "Avenida das Indústrias & Comércio", 3550308, "São Paulo", "SP");
    g.wCampo(tcStr, "#130", "email", 1, 60, 0, "fiscal@empresa.com.br", "Email");
}

// With `assinatura`: the document again, with its signature and QR code.
inline void escreverCTe(TGerador &g, int numero = 123, const TSignature *assinatura = nullptr)
{
    g.limpar();
    const QDateTime emissao(QDate(2023, 2, 15), QTime(10, 30));
    const QString chave = ComporChaveAcesso(35, "11222333000181", 1, emissao.date(), numero, 1, 10203040, 57);
    {
        TGerador::Grupo raiz(g, "CTe xmlns=\"" + espacoCTe + u'"');
        {
            TGerador::Grupo inf(g, "infCte versao=\"3.00\" Id=\"CTe" + chave + u'"', "#001");
            {
                TGerador::Grupo ide(g, "ide", "#004");
                g.wCampo(tcInt, "#005", "cUF", 2, 2, 1, 35, "Código da UF");
                g.wCampo(tcStr, "#006", "cCT", 8, 8, 1, "10203040", "Código numérico");
                g.wCampo(tcInt, "#007", "CFOP", 4, 4, 1, 5353, "CFOP");
                g.wCampo(tcStr, "#008", "natOp", 1, 60, 1, "Prestação de serviço de transporte", "Natureza");
                g.wCampo(tcInt, "#010", "mod", 2, 2, 1, 57, "Modelo");
                g.wCampo(tcInt, "#011", "serie", 1, 3, 1, 1, "Série");
                g.wCampo(tcInt, "#012", "nCT", 1, 9, 1, numero, "Número");
                g.wCampo(tcStr, "#013", "dhEmi", 25, 25, 1, "2023-02-15T10:30:00-03:00", "Emissão");
                g.wCampo(tcStr, "#014", "tpImp", 1, 1, 1, TdfeTipoImpressao::tiRetrato, "Formato");
                g.wCampo(tcStr, "#015", "tpEmis", 1, 1, 1, TdfeTipoEmissao::teNormal, "Emissão");
                g.wCampo(tcInt, "#016", "cDV", 1, 1, 1, DigitoDaChave(chave), "Dígito");
                g.wCampo(tcStr, "#017", "tpAmb", 1, 1, 1, TdfeTipoAmbiente::taHomologacao, "Ambiente");
                g.wCampo(tcStr, "#018", "tpCTe", 1, 1, 1, "0", "Tipo");
                g.wCampo(tcStr, "#019", "procEmi", 1, 1, 1, TdfeProcessoEmissao::peAplicativoContribuinte, "Processo");
                g.wCampo(tcStr, "#020", "verProc", 1, 20, 1, "1.0", "Versão");
                g.wCampo(tcInt, "#021", "cMunEnv", 7, 7, 1, 3550308, "Município");
                g.wCampo(tcStr, "#022", "xMunEnv", 2, 60, 1, "São Paulo", "Município");
                g.wCampo(tcStr, "#023", "UFEnv", 2, 2, 1, "SP", "UF");
                g.wCampo(tcStr, "#024", "modal", 2, 2, 1, TcteModal::mdRodoviario, "Modal");
                g.wCampo(tcStr, "#025", "tpServ", 1, 1, 1, "0", "Serviço");
                g.wCampo(tcInt, "#026", "cMunIni", 7, 7, 1, 3550308, "Início");
                g.wCampo(tcStr, "#027", "xMunIni", 2, 60, 1, "São Paulo", "Início");
                g.wCampo(tcStr, "#028", "UFIni", 2, 2, 1, "SP", "Início");
                g.wCampo(tcInt, "#029", "cMunFim", 7, 7, 1, 3509502, "Fim");
                g.wCampo(tcStr, "#030", "xMunFim", 2, 60, 1, "Campinas", "Fim");
                g.wCampo(tcStr, "#031", "UFFim", 2, 2, 1, "SP", "Fim");
                g.wCampo(tcStr, "#032", "retira", 1, 1, 1, "1", "Retira");
                g.wCampo(tcStr, "#033", "indIEToma", 1, 1, 1, TdfeindIEDest::inContribuinte, "Tomador");
                TGerador::Grupo toma(g, "toma3", "#035");
                g.wCampo(tcStr, "#036", "toma", 1, 1, 1, "0", "Tomador");
            }
            {
                TGerador::Grupo complemento(g, "compl", "#059");
                g.wCampo(
                    tcStr, "#090", "xObs", 1, 2000, 0,
                    "Mercadoria recebida em perfeito estado.\r\nConferir lacres na entrega; agendar por telefone.");
            }
            {
                TGerador::Grupo emitente(g, "emit", "#097");
                g.wCampoCNPJ("#098", "11.222.333/0001-81", 1058, true);
                g.wCampo(tcStr, "#099", "IE", 2, 14, 1, "110042490114", "Inscrição Estadual");
                g.wCampo(tcStr, "#101", "xNome", 2, 60, 1, "Transportadora Três Irmãos Ltda", "Razão Social");
                endereco(g, "enderEmit", "Rua do Comércio", 3550308, "São Paulo", "SP");
            }
            parte(g, "rem", "enderReme", "11222333000181",
                  "CT-E EMITIDO EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL");
            parte(g, "dest", "enderDest", "11222333000181",
                  "CT-E EMITIDO EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL");
            {
                TGerador::Grupo vPrest(g, "vPrest", "#208");
                g.wCampo(tcDe2, "#209", "vTPrest", 1, 15, 1, Money::fromCents(125050), "Valor");
                g.wCampo(tcDe2, "#210", "vRec", 1, 15, 1, Money::fromCents(125050), "Valor");
                for (const char *nome : {"FRETE PESO", "FRETE VALOR", "PEDAGIO", "GRIS"}) {
                    TGerador::Grupo comp(g, "Comp", "#211");
                    g.wCampo(tcStr, "#212", "xNome", 1, 15, 1, nome, "Componente");
                    g.wCampo(tcDe2, "#213", "vComp", 1, 15, 1, Money::fromCents(31250), "Valor");
                }
            }
            {
                TGerador::Grupo imp(g, "imp", "#214");
                TGerador::Grupo icms(g, "ICMS", "#215");
                TGerador::Grupo icms00(g, "ICMS00", "#216");
                g.wCampo(tcStr, "#217", "CST", 2, 2, 1, "00", "CST");
                g.wCampo(tcDe2, "#218", "vBC", 1, 15, 1, Money::fromCents(125050), "Base");
                g.wCampo(tcDe2, "#219", "pICMS", 1, 5, 1, Money(12), "Alíquota");
                g.wCampo(tcDe2, "#220", "vICMS", 1, 15, 1, Money::fromCents(15006), "ICMS");
            }
            {
                TGerador::Grupo norm(g, "infCTeNorm", "#253");
                {
                    TGerador::Grupo carga(g, "infCarga", "#254");
                    g.wCampo(tcDe2, "#255", "vCarga", 1, 15, 0, Money(85000), "Valor");
                    g.wCampo(tcStr, "#256", "proPred", 1, 60, 1, "PECAS AUTOMOTIVAS", "Produto");
                    for (const char *medida : {"PESO BRUTO", "VOLUMES"}) {
                        TGerador::Grupo infQ(g, "infQ", "#258");
                        g.wCampo(tcStr, "#259", "cUnid", 2, 2, 1, TUnidMed::uKG, "Unidade");
                        g.wCampo(tcStr, "#260", "tpMed", 1, 20, 1, medida, "Medida");
                        g.wCampo(tcDe4, "#261", "qCarga", 1, 15, 1, Money::fromParts(12505000), "Quantidade");
                    }
                }
                {
                    TGerador::Grupo doc(g, "infDoc", "#262");
                    for (int nota = 1; nota <= 3; ++nota) {
                        TGerador::Grupo nfe(g, "infNFe", "#297");
                        g.wCampo(tcStr, "#298", "chave", 44, 44, 1,
                                 ComporChaveAcesso(35, "11222333000181", 1, emissao.date(), nota, 1, 10203040, 55),
                                 "Chave");
                    }
                }
                TGerador::Grupo modal(g, "infModal versaoModal=\"3.00\"", "#366");
                TGerador::Grupo rodo(g, "rodo", "#1");
                g.wCampo(tcStr, "#2", "RNTRC", 8, 8, 1, "12345678", "RNTRC");
            }
        }
        if (!assinatura) return;
        {
            TGerador::Grupo supl(g, "infCTeSupl");
            g.wCampo(tcStr, "#196", "qrCodCTe", 50, 1000, 1,
                     "<![CDATA[https://nfe.fazenda.sp.gov.br/CTeConsulta/qrCode?chCTe=" + chave + "&tpAmb=2]]>",
                     "QR-Code", false);
        }
        assinatura->GerarXML(g);
    }
}

} // namespace Exemplo
