// A shipper's NF-e as it reaches the carrier, valid by the official schema. Change what the test is about:
//
//     NotaDeTeste nota;
//     nota.modFrete = 1;
//     nota.gravar("NFe\\IMPORTADAS\\");     // as <nota.chave()>-nfe.xml, below the program's folder
//
// Its signature has the form of one and signs nothing.
#pragma once

#include "base/money.h"
#include "base/paths.h"
#include "dfe/chave.h"
#include "dfe/signature.h"

#include <QDateTime>
#include <QDir>

struct NotaDeTeste
{
    struct Parte
    {
        QString CNPJCPF, xNome, xFant, IE, xLgr, nro, xCpl, xBairro, cMun, xMun, UF, CEP, fone;
    };
    Parte emitente = {"45997418000153",
                      "METALÚRGICA SÃO JOÃO & FILHOS LTDA",
                      "METAL SÃO JOÃO",
                      "110042490114",
                      "AVENIDA DAS INDÚSTRIAS",
                      "1500",
                      "GALPÃO 3",
                      "DISTRITO INDUSTRIAL",
                      "3509502",
                      "Campinas",
                      "SP",
                      "13054750",
                      "1932254100"};
    Parte destinatario = {"19131243000197",
                          "COMERCIAL DE FERRAGENS HORIZONTE LTDA",
                          "",
                          "0623079040081",
                          "RUA DOS TUPINAMBÁS",
                          "460",
                          "LOJA 2",
                          "CENTRO",
                          "3106200",
                          "Belo Horizonte",
                          "MG",
                          "30120070",
                          "3132017700"};
    int numero = 4711, serie = 1, itens = 3; // item n is n pieces at 125,50, with 12% ICMS and 5% IPI
    QDateTime emissao{QDate(2023, 2, 9), QTime(10, 15, 20)};
    QString CFOP = "6101";
    int tpAmb = 1, tpNF = 1, modFrete = 0;
    QString retirada;  // the IBGE code of another city, from which the goods come
    QString entrega;   // and of one to which they go
    QString recebedor; // the CNPJ of who takes them in there, when it isn't the recipient
    int volumes = 12;  // 0: no volume group
    Money pesoL = Money::fromCents(31250), pesoB = 340;
    int duplicatas = 2;
    QString infCpl = "PEDIDO 88123;ENTREGAR NO PORTÃO 2, DAS 8 ÀS 17 HORAS";
    int cStat = 100; // 0: a file without its protocol

    QString chave() const
    {
        return ComporChaveAcesso(emitente.cMun.left(2).toInt(), emitente.CNPJCPF, serie, emissao.date(), numero, 1,
                                 10203045, 55);
    }
    Money vNF() const { return somado(100) + somado(5); }

    QString xml() const
    {
        const QString nota = "<NFe" + espaco + "><infNFe Id=\"NFe" + chave() + "\" versao=\"4.00\">" + ide() + partes()
                             + produtos() + total() + transporte() + cobranca()
                             + grupo("infAdic", campo("infCpl", infCpl)) + "</infNFe>" + assinatura() + "</NFe>";
        return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>"
               + (cStat ? "<nfeProc" + espaco + " versao=\"4.00\">" + nota + protocolo() + "</nfeProc>" : nota);
    }

    QString resumo() const // what the distribution service hands out of an invoice that it keeps to itself
    {
        return "<resNFe" + espaco + " versao=\"1.01\">" + campo("chNFe", chave()) + documento(emitente)
               + campo("xNome", emitente.xNome) + campo("IE", emitente.IE) + campo("dhEmi", hora(0))
               + campo("tpNF", "1") + campo("vNF", vNF()) + campo("dhRecbto", hora(40)) + campo("nProt", nProt)
               + campo("cSitNFe", "1") + "</resNFe>";
    }

    QString gravar(const QString &pasta) const // where it stands then
    {
        QDir().mkpath(Paths::real(pasta));
        const QString arquivo = QDir(Paths::real(pasta)).filePath(chave() + "-nfe.xml");
        Paths::writeWhole(arquivo, xml().toUtf8());
        return arquivo;
    }

    static inline const QString nProt = "135230000471100";

private:
    static inline const QString espaco = " xmlns=\"http://www.portalfiscal.inf.br/nfe\"";
    static inline const QString digVal = "2jmj7l5rSw0yVb/vlWAYkK/YBwk=";
    static constexpr Money preco = Money::fromCents(12550);

    static QString grupo(const QString &tag, const QString &dentro)
    {
        return dentro.isEmpty() ? QString() : QString('<' + tag + '>' + dentro + "</" + tag + '>');
    }
    static QString campo(const QString &tag, const QString &valor) { return grupo(tag, valor.toHtmlEscaped()); }
    static QString campo(const QString &tag, Money valor, int casas = 2) { return grupo(tag, valor.toPlain(casas)); }
    static QString campos(const QString &pares) // "cUF=35 vII"; without a value it is 0.00
    {
        QString todos;
        for (const QString &par : pares.split(' '))
            todos += grupo(par.section('=', 0, 0), par.contains('=') ? par.section('=', 1) : "0.00");
        return todos;
    }
    static QString documento(const Parte &parte)
    {
        return campo(parte.CNPJCPF.size() == 11 ? "CPF" : "CNPJ", parte.CNPJCPF);
    }
    static QString endereco(const QString &tag, const Parte &p)
    {
        return grupo(tag, campo("xLgr", p.xLgr) + campo("nro", p.nro) + campo("xCpl", p.xCpl)
                              + campo("xBairro", p.xBairro) + campo("cMun", p.cMun) + campo("xMun", p.xMun)
                              + campo("UF", p.UF) + campo("CEP", p.CEP) + campos("cPais=1058 xPais=BRASIL")
                              + campo("fone", p.fone));
    }
    static Money doItem(int item, int porCento) { return Money::proportion(preco * item, porCento, 100, 2); }
    Money somado(int porCento) const
    {
        Money soma;
        for (int item = 1; item <= itens; ++item) soma += doItem(item, porCento);
        return soma;
    }
    QString hora(int segundos) const { return emissao.addSecs(segundos).toString("yyyy-MM-dd'T'HH:mm:ss") + "-03:00"; }

    QString ide() const
    {
        return grupo("ide", campos("cUF=" + chave().left(2) + " cNF=10203045") + campo("natOp", "VENDA DE PRODUÇÃO")
                                + campos(QString("mod=55 serie=%1 nNF=%2").arg(serie).arg(numero))
                                + campo("dhEmi", hora(0)) + campo("dhSaiEnt", hora(7200))
                                + campos(QString("tpNF=%4 idDest=2 cMunFG=%1 tpImp=1 tpEmis=1 cDV=%2 tpAmb=%3 finNFe=1 "
                                                 "indFinal=0 indPres=9 procEmi=0 verProc=1.0")
                                             .arg(emitente.cMun, chave().right(1))
                                             .arg(tpAmb)
                                             .arg(tpNF)));
    }

    QString partes() const
    {
        const Parte &e = emitente, &d = destinatario;
        return grupo("emit", documento(e) + campo("xNome", e.xNome) + campo("xFant", e.xFant) + endereco("enderEmit", e)
                                 + campo("IE", e.IE) + campo("CRT", "3"))
               + grupo("dest", documento(d) + campo("xNome", d.xNome) + endereco("enderDest", d)
                                   + campo("indIEDest", d.IE.isEmpty() ? "9" : "1") + campo("IE", d.IE))
               + local("retirada", documento(e), retirada)
               + local("entrega", recebedor.isEmpty() ? documento(d) : campo("CNPJ", recebedor), entrega);
    }
    static QString local(const QString &tag, const QString &documento, const QString &cidade)
    {
        return cidade.isEmpty() ? cidade
                                : grupo(tag, documento + campo("xLgr", "CAIS DO PORTO") + campo("nro", "7")
                                                 + campo("xBairro", "CENTRO") + campo("cMun", cidade)
                                                 + campo("xMun", "OUTRA CIDADE") + campo("UF", "SP"));
    }

    QString produtos() const
    {
        static const char *const nomes[] = {"PARAFUSO SEXTAVADO AÇO 3/8\" X 2\" - CAIXA COM 100",
                                            "CHAPA GALVANIZADA 2 MM",
                                            "DOBRADIÇA REFORÇADA PARA PORTÃO DE FERRO, COM ROLAMENTO E PINO REMOVÍVEL"};
        QString todos;
        for (int n = 1; n <= itens; ++n) {
            const Money valor = doItem(n, 100);
            const QString prod = campo("cProd", QString::number(7000 + n)) + campo("cEAN", "SEM GTIN")
                                 + campo("xProd", nomes[(n - 1) % 3]) + campos("NCM=73181500 CFOP=" + CFOP + " uCom=CX")
                                 + campo("qCom", n, 4) + campos("vUnCom=125.5000000000") + campo("vProd", valor)
                                 + campo("cEANTrib", "SEM GTIN") + campo("uTrib", "CX") + campo("qTrib", n, 4)
                                 + campos("vUnTrib=125.5000000000 indTot=1");
            const auto tributo = [&](const QString &nome, const QString &inicio, int aliquota) {
                return campos(inicio) + campo("vBC", valor) + campo('p' + nome, aliquota, 4)
                       + campo('v' + nome, doItem(n, aliquota));
            };
            const QString imposto = grupo("ICMS", grupo("ICMS00", tributo("ICMS", "orig=0 CST=00 modBC=3", 12)))
                                    + grupo("IPI", campo("cEnq", "999") + grupo("IPITrib", tributo("IPI", "CST=50", 5)))
                                    + grupo("PIS", grupo("PISAliq", tributo("PIS", "CST=01", 1)))
                                    + grupo("COFINS", grupo("COFINSAliq", tributo("COFINS", "CST=01", 3)));
            todos += QString("<det nItem=\"%1\">").arg(n) + grupo("prod", prod) + grupo("imposto", imposto)
                     + campo("infAdProd", n == 2 ? "LOTE 2302-B" : "") + "</det>";
        }
        return todos;
    }

    QString total() const
    {
        return grupo("total",
                     grupo("ICMSTot", campo("vBC", somado(100)) + campo("vICMS", somado(12))
                                          + campos("vICMSDeson vFCP vBCST vST vFCPST vFCPSTRet")
                                          + campo("vProd", somado(100)) + campos("vFrete vSeg vDesc vII")
                                          + campo("vIPI", somado(5)) + campos("vIPIDevol") + campo("vPIS", somado(1))
                                          + campo("vCOFINS", somado(3)) + campos("vOutro") + campo("vNF", vNF())));
    }

    QString transporte() const
    {
        const QString transporta = campo("CNPJ", "11222333000181") + campo("xNome", "TRANSPORTADORA TRES IRMAOS LTDA")
                                   + campo("IE", "116100532118") + campo("xEnder", "RODOVIA ANHANGUERA, KM 18")
                                   + campo("xMun", "São Paulo") + campo("UF", "SP");
        const QString vol = campo("qVol", QString::number(volumes)) + campos("esp=CAIXAS marca=MSJ")
                            + campo("pesoL", pesoL, 3) + campo("pesoB", pesoB, 3);
        return grupo("transp", campo("modFrete", QString::number(modFrete)) + grupo("transporta", transporta)
                                   + (volumes ? grupo("vol", vol) : QString()));
    }

    QString cobranca() const
    {
        const Money total = vNF(), parcela = Money::proportion(total, 1, std::max(1, duplicatas), 2);
        QString cobr;
        for (int n = 1; n <= duplicatas; ++n)
            cobr += grupo("dup", campo("nDup", QString::number(n).rightJustified(3, '0'))
                                     + campo("dVenc", emissao.date().addDays(30 * n).toString(Qt::ISODate))
                                     + campo("vDup", n < duplicatas ? parcela : total - parcela * (n - 1)));
        if (duplicatas)
            cobr.prepend(grupo("fat", campo("nFat", QString::number(numero)) + campo("vOrig", total) + campos("vDesc")
                                          + campo("vLiq", total)));
        return grupo("cobr", cobr) + grupo("pag", grupo("detPag", campo("tPag", "15") + campo("vPag", total)));
    }

    QString assinatura() const
    {
        TSignature forma;
        forma.URI = "#NFe" + chave();
        forma.DigestValue = forma.SignatureValue = forma.X509Certificate = digVal;
        return forma.XML();
    }

    QString protocolo() const
    {
        return "<protNFe versao=\"4.00\">"
               + grupo("infProt", campos(QString("tpAmb=%1 verAplic=SP_NFE_PL009_V4").arg(tpAmb))
                                      + campo("chNFe", chave()) + campo("dhRecbto", hora(40)) + campo("nProt", nProt)
                                      + campo("digVal", digVal) + campo("cStat", QString::number(cStat))
                                      + campo("xMotivo", "Autorizado o uso da NF-e"))
               + "</protNFe>";
    }
};
