#include "issuing/Conferencia.h"

#include "app/Cfop.h"
#include "base/municipalities.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/municipios.h"
#include "issuing/Montagem.h"

using namespace cte;
using enum TcteTipoCTe;
using enum TcteTipoServico;

namespace {

const QString noCadastro = QStringLiteral("\nCorrija o cadastro dele; depois, edite e salve o CTRC.");

// What is typed to fill a field, such as a dash from a web page, may leave nothing in the document.
QString FaltaNoEndereco(const QStringList &endereco)
{
    constexpr std::pair<const char *, int> partes[] = {
        {"a rua", 2}, {"o número", 1}, {"o bairro", 2}, {"a cidade", 2}, {"o estado", 2}};
    QStringList falta;
    for (qsizetype i = 0; i < endereco.size(); ++i)
        if (LimparTextoParaXML(true, endereco[i]).size() < partes[i].second) falta << partes[i].first;
    return falta.join(", ");
}

void ConferePessoa(std::vector<Impedimento> &lista, const ParteDoCTe &p)
{
    const QString &quem = p.nome, &uf = p.endereco.UF;
    const bool noPais = uf != u"EX";
    const TEndereco &e = p.endereco;
    const QString falta = FaltaNoEndereco({e.xLgr, e.nro, e.xBairro, e.xMun, uf});
    lista.insert(
        lista.end(),
        {{noPais && !CNPJouCPFValido(p.CNPJCPF), "O CNPJ ou CPF do " + quem + " está errado." + noCadastro},
         {noPais && !uf.isEmpty() && !SoNumeros(p.IE).isEmpty() && !InscricaoEstadualValida(p.IE, uf),
          "A inscrição estadual do " + quem + " não é de " + uf + ", ou está errada." + noCadastro},
         {LimparTextoParaXML(true, p.xNome).size() < 2, "Falta o nome do " + quem + '.' + noCadastro},
         {!falta.isEmpty(), "No endereço do " + quem + " falta " + falta + '.' + noCadastro},
         {noPais && falta.isEmpty() && UFEMunicipioDoCodigo(p.endereco.cMun).UF != uf,
          "O código IBGE da cidade do " + quem + " não é de " + p.endereco.xMun + '/' + uf + '.' + noCadastro}});
}

// ---- Notas ---------------------------------------------------------------------------------------------------------

// The number of the first nota that fails; empty when all are right.
template <class Teste> QString PrimeiraNota(const TInfDoc &notas, Teste teste)
{
    for (const TInfNFeCollectionItem &nota : notas.infNFe)
        if (teste(nota.chave)) return QString::number(NumeroDaChave(nota.chave));
    return {};
}

void ConfereNotas(std::vector<Impedimento> &lista, const TCTe &c)
{
    const TInfDoc &notas = c.infCTeNorm.infDoc;
    const QString errada = PrimeiraNota(
        notas, [](const QString &chave) { return !ChaveAcessoValida(chave) || ModeloDaChave(chave) != u"55"; });
    const QString deOutro = PrimeiraNota(notas, [&](const QString &chave) {
        return DocumentoEmitenteDaChave(chave) != DocumentoEmitenteDaChave(notas.infNFe.front().chave);
    });
    QStringList vistas;
    const QString repetida = PrimeiraNota(notas, [&](const QString &chave) {
        vistas << chave;
        return vistas.count(chave) > 1;
    });
    lista.insert(
        lista.end(),
        {{LevaNotas(c.ide.tpServ) && notas.infNFe.empty() && notas.infOutros.empty(),
          "Informe as notas fiscais do CTRC."},
         {!notas.infNFe.empty() && !notas.infOutros.empty(),
          QStringLiteral("Um CT-e não pode ter notas com e sem chave de NF-e.\n"
                         "Informe a chave da nota %1 do CTRC %2, tire-a, ou lance-a em outro.")
              .arg(notas.infOutros.empty() ? QString() : notas.infOutros.front().nDoc, QString::number(c.ide.nCT))},
         {!errada.isEmpty(), "A chave da nota " + errada + " está errada: confira os dígitos, em Notas Fiscais."},
         {errada.isEmpty() && !deOutro.isEmpty(),
          "Um CT-e só leva notas de um remetente.\nLance a nota " + deOutro + " em outro CTRC."},
         {!repetida.isEmpty(), "A nota " + repetida + " está duas vezes no CTRC."}});
}

// ---- Kinds of service ----------------------------------------------------------------------------------------------

void ConfereServico(std::vector<Impedimento> &lista, const TCTe &c, const QString &tomador)
{
    const auto &anteriores = c.infCTeNorm.docAnt.emiDocAnt;
    const auto &multimodais = c.infCTeNorm.infServVinc.infCTeMultimodal;
    const TcteTipoServico servico = c.ide.tpServ;
    const QString chave = !multimodais.empty() ? multimodais.front().chCTeMultimodal
                          : anteriores.empty() ? QString()
                                               : anteriores.front().idDocAnt.front().idDocAntEle.front().chCTe;
    const QString emissor = DocumentoEmitenteDaChave(chave), problema = ProblemaDoCTeAnterior(chave, tomador);
    lista.insert(lista.end(),
                 {{servico != tsNormal && chave.isEmpty(),
                   servico == tsMultimodal ? "Informe a chave do CT-e multimodal, na página CTe, Doc Anteriores."
                                           : "Informe a chave do CT-e anterior, na página CTe, Doc Anteriores."},
                  {servico == tsNormal && !chave.isEmpty(),
                   "O CTRC tem um documento anterior: escolha o Tipo do Serviço, na página CTe, ou apague a chave em "
                   "Doc Anteriores."},
                  {servico != tsNormal && !chave.isEmpty() && !problema.isEmpty(), problema},
                  {!anteriores.empty() && ChaveAcessoValida(chave) && SoNumeros(anteriores.front().CNPJCPF) != emissor,
                   "Os dados em Doc Anteriores, na página CTe, não são os da transportadora da chave ("
                       + FormataCpfCnpj(emissor) + "): corrija-os, ou deixe-os em branco."}});
}

// ---- The whole document --------------------------------------------------------------------------------------------

bool ImpostoErrado(const TICMS &icms)
{
    const auto errado = [](Money base, Money aliquota, Money valor) {
        const Money diferenca = Money::proportion(base, aliquota, 100) - valor;
        return diferenca > Money::fromCents(1) || diferenca < Money::fromCents(-1);
    };
    return errado(icms.ICMS00.vBC, icms.ICMS00.pICMS, icms.ICMS00.vICMS) ||
           errado(icms.ICMS90.vBC, icms.ICMS90.pICMS, icms.ICMS90.vICMS) ||
           errado(icms.ICMSOutraUF.vBCOutraUF, icms.ICMSOutraUF.pICMSOutraUF, icms.ICMSOutraUF.vICMSOutraUF);
}

// A CFOP begins with 5 within a state, 6 between two, 7 abroad. Where the goods are fetched in another state than the
// branch's, it is one of two. Place or branch may have been corrected since the bill was saved.
QString OutroCfop(const TIde &ide, const QString &daFilial)
{
    if (ide.UFIni.isEmpty() || ide.UFFim.isEmpty())
        return QStringLiteral("Edite o CTRC e informe as cidades da coleta e da entrega, com os seus estados.");
    const int inicio = ide.UFFim == u"EX" ? 7 : ide.UFIni == ide.UFFim ? 5 : 6;
    if (ide.CFOP / 1000 != inicio)
        return QStringLiteral("O CFOP %1 não é o de uma coleta em %2 com entrega em %3: escolha um que comece com %4.")
            .arg(ide.CFOP).arg(ide.UFIni, ide.UFFim == u"EX" ? "outro país" : ide.UFFim).arg(inicio);
    const bool emOutra = inicio != 7 && ide.UFIni != u"EX" && ide.UFIni != daFilial;
    if (emOutra == cfopsDeOutraUF.tem(ide.CFOP)) return {};
    return QStringLiteral("A coleta é em %1, e a filial fica em %2: o CFOP não pode ser %3.\nEdite o CTRC e escolha %4.")
        .arg(ide.UFIni, daFilial).arg(ide.CFOP)
        .arg(!emOutra ? "outro" : "o " + QString::number(cfopsDeOutraUF.entre(ide.UFIni, ide.UFFim)));
}

// The places come from other registers than the parties.
QString OutraCidade(const char *ponta, int cMun, const QString &xMun, const QString &uf)
{
    const bool certa = cMun == Municipality::abroad ? uf == u"EX" : UFEMunicipioDoCodigo(cMun).UF == uf;
    if (certa || uf.isEmpty()) return {};
    return QStringLiteral("O código IBGE da cidade da %1 não é de %2/%3.\n"
                          "Edite o CTRC e informe-a de novo; corrija-a também em Rotas, Destino, ou em Filiais.")
        .arg(ponta, xMun, uf);
}

} // namespace

QString ProblemaDoCTeAnterior(const QString &chave, const QString &tomador)
{
    const QString onde = ", na página CTe, Doc Anteriores.", emissor = DocumentoEmitenteDaChave(chave);
    if (!ChaveAcessoValida(chave)) return "A chave do CT-e anterior está errada: confira os dígitos" + onde;
    if (ModeloDaChave(chave) != u"57")
        return "A chave do CT-e anterior é de outro documento: informe a do CT-e" + onde;
    if (emissor.left(8) == tomador.left(8)) return {}; // whichever of its branches
    return "O tomador tem de ser a transportadora do CT-e anterior (" + FormataCpfCnpj(emissor) + ").";
}

void ConfereFilial(std::vector<Impedimento> &lista, const QString &IE, const QStringList &endereco, int cMun,
                   const QString &uf)
{
    const QString falta = FaltaNoEndereco(endereco);
    lista.insert(lista.end(),
                 {{SoNumeros(IE).isEmpty(), "Informe a inscrição estadual da filial, no cadastro de Filiais."},
                  {!SoNumeros(IE).isEmpty() && !uf.isEmpty() && !InscricaoEstadualValida(IE, uf),
                   "A inscrição estadual da filial não é de " + uf +
                       ", ou está errada: corrija-a no cadastro de Filiais."},
                  {!falta.isEmpty(), "No endereço da filial falta " + falta + ": complete-o no cadastro de Filiais."},
                  {UFEMunicipioDoCodigo(cMun).UF != uf,
                   "Corrija a cidade da filial e o seu código do IBGE, no cadastro de Filiais."}});
}

QString ImpedimentosDoCTe(const TCTe &c, const QDateTime &agora)
{
    const TIde &ide = c.ide;
    const std::vector<ParteDoCTe> partes = PartesDoCTe(c);
    const ParteDoCTe &tomador = partes.at(size_t(ide.toma03.Toma));
    const TInfCteSub &substituido = c.infCTeNorm.infCteSub;
    const QString anulacao =
        substituido.refCteAnu + substituido.tomaICMS.refNFe + substituido.tomaICMS.refCte; // only one is there
    const QString emissao = DataParaTexto(ide.dhEmi.date());
    const QString hoje = DataParaTexto(agora.date()); // for this computer, which may be wrong
    const QString cfop = OutroCfop(ide, c.emit_.enderEmit.UF);
    const QString coleta = OutraCidade("coleta", ide.cMunIni, ide.xMunIni, ide.UFIni);
    const QString entrega = OutraCidade("entrega", ide.cMunFim, ide.xMunFim, ide.UFFim);
    const bool comNotas = ide.tpCTe == tcNormal || ide.tpCTe == tcSubstituto;

    std::vector<Impedimento> lista{
        {ide.dhEmi > agora.addSecs(300),
         "A data de emissão, " + emissao + ", ainda não chegou: hoje é " + hoje +
             ".\nAltere-a, ou transmita o CTRC nesse dia."},
        {!ide.dhEmi.isValid(), "Informe a data de emissão."},
        {ide.dhEmi.isValid() && ide.dhEmi.addDays(7) < agora && ide.tpEmis != TdfeTipoEmissao::teFSDA,
         "O CTRC foi emitido em " + emissao + ", hoje é " + hoje +
             ", e a SEFAZ só aceita até 7 dias.\nAltere a data de emissão."},
        {!tomador.existe(),
         QStringLiteral("Quem paga é o %1, e o CTRC não tem %1.\nInforme-o, ou escolha outro tomador.")
             .arg(tomador.nome)},
        {!cfop.isEmpty(), cfop},
        {!coleta.isEmpty(), coleta},
        {!entrega.isEmpty(), entrega},
        {c.rem.xNome == u"DIVERSOS" || c.dest.xNome == u"DIVERSOS",
         "A SEFAZ não aceita DIVERSOS como remetente ou destinatário: informe o da nota fiscal."},
        {ImpostoErrado(c.imp.ICMS), "O ICMS não é a base de cálculo vezes a alíquota."},
        {!LevaNotas(ide.tpServ) && (c.exped.CNPJCPF.isEmpty() || c.receb.CNPJCPF.isEmpty()),
         "Neste Tipo do Serviço, informe o expedidor e o recebedor."},
        {ide.tpEmis != TdfeTipoEmissao::teNormal && ide.tpCTe != tcNormal &&
             !(ide.tpCTe == tcComplemento && ide.tpEmis == TdfeTipoEmissao::teFSDA),
         "Em contingência a SEFAZ só aceita CTRCs normais.\nTransmita este quando o serviço normal voltar."},
        {ide.tpCTe == tcComplemento && c.infCteComp.chave.isEmpty(),
         "Um complemento se faz com o botão Compl do CTRC original."},
        {ide.tpCTe == tcAnulacao && c.infCteAnu.chCTe.isEmpty(),
         "Informe a Chave CTe Inicial, na página CTe, Anulação/Substituição."},
        {ide.tpCTe == tcSubstituto && substituido.chCte.isEmpty(),
         "O CT-e a substituir não foi transmitido: corrija o CTRC dele em vez de substituí-lo.\n"
         "Se foi, informe a Chave CTe Inicial, na página CTe, Anulação/Substituição."},
        {ide.tpCTe == tcSubstituto && anulacao.isEmpty(),
         "Transmita antes um CTRC de anulação do CT-e a substituir.\nSe o tomador já o anulou por uma nota dele, "
         "informe a Chave da Anulação, na página CTe, Anulação/Substituição."},
        {!anulacao.isEmpty() && !ChaveAcessoValida(anulacao),
         "A Chave da Anulação está errada: confira os dígitos, na página CTe, Anulação/Substituição."}};
    ConfereFilial(lista, c.emit_);
    for (const ParteDoCTe &parte : partes)
        if (parte.existe()) ConferePessoa(lista, parte);
    if (comNotas) {
        lista.push_back({c.infCTeNorm.infCarga.proPred.isEmpty(), "Informe a espécie da mercadoria."});
        ConfereNotas(lista, c);
        ConfereServico(lista, c, SoNumeros(tomador.CNPJCPF));
    }
    return Frases(lista);
}
