#include "issuing/Conferencia.h"

#include "base/clock.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/municipios.h"
#include "issuing/Linha.h"
#include "mdfe/modelo.h"

#include <QRegularExpression>

using namespace mdfe;

namespace {

bool saoVizinhos(const QString &uf, const QString &outra)
{
    static const QStringList fronteiras =
        QStringLiteral(
            "AC-AM AC-RO AL-BA AL-PE AL-SE AM-MT AM-PA AM-RO AM-RR AP-PA BA-ES BA-GO BA-MG BA-PE BA-PI BA-SE "
            "BA-TO CE-PB CE-PE CE-PI CE-RN DF-GO DF-MG ES-MG ES-RJ GO-MG GO-MS GO-MT GO-TO MA-PA MA-PI MA-TO "
            "MG-MS MG-RJ MG-SP MS-MT MS-PR MS-SP MT-PA MT-RO MT-TO PA-RR PA-TO PB-PE PB-RN PE-PI PI-TO PR-SC "
            "PR-SP RJ-SP RS-SC")
            .split(u' ');
    return fronteiras.contains(std::min(uf, outra) + u'-' + std::max(uf, outra));
}

// Each state borders on the next. What lies abroad borders on whatever the lorry crosses.
bool percursoValido(const TIde &ide)
{
    if (ide.UFIni.isEmpty() || ide.UFFim.isEmpty()) return true; // the town without a state is told
    QStringList estados{ide.UFIni};
    for (const auto &estado : ide.infPercurso) estados << estado.UFPer;
    estados << ide.UFFim;
    if (estados.size() == 2 && ide.UFIni == ide.UFFim) return true;
    estados.removeAll("EX");
    for (qsizetype i = 1; i < estados.size(); ++i)
        if (!saoVizinhos(estados[i - 1], estados[i])) return false;
    return std::ranges::none_of(
        ide.infPercurso, [&](const auto &estado) { return estado.UFPer == ide.UFIni || estado.UFPer == ide.UFFim; });
}

bool cidadeValida(int cMun, const QString &uf)
{
    return uf == u"EX" || (!uf.isEmpty() && UFEMunicipioDoCodigo(cMun).UF == uf);
}

bool digitos(const QString &texto, int quantos)
{
    return texto.size() == quantos && SoNumeros(texto).size() == quantos;
}

void confereVeiculo(std::vector<Impedimento> &lista, const QString &placa, const Tprop &dono)
{
    static const QRegularExpression brasileira("^[A-Z]{3}[0-9][A-Z0-9][0-9]{2}$");
    lista.push_back({!brasileira.match(placa).hasMatch(),
                     placa.isEmpty() ? "Informe o veículo 1, na página Dados."
                                     : "A placa " + placa + " está errada: corrija-a no Cadastro de Veículo."});
    if (dono == Tprop()) return;
    lista.insert(lista.end(), {{SoNumeros(dono.RNTRC).size() != 8,
                                "Informe o RNTRC do veículo " + placa + ", de 8 dígitos, no Cadastro de Veículo."},
                               {!CNPJouCPFValido(SoNumeros(dono.CNPJCPF)),
                                "Corrija o CPF ou CNPJ do proprietário do veículo " + placa + '.'},
                               {dono.xNome.size() < 2 || dono.UF.isEmpty(),
                                "Informe o nome e o estado do proprietário do veículo " + placa + '.'}});
}

// Those that are still under way, and keep the authority from taking another one. A state is the beginning of its
// towns' codes.
constexpr auto abertos = R"(
    select list(M.COD_MANIFESTO
                || iif(M.COD_FILIAL_CADASTRO = E.COD_FILIAL, '', ' da filial ' || M.COD_FILIAL_CADASTRO),
                ', ') as NUMEROS,
           max(iif(M.MDFE_PLACA1 = :placa, iif(M.COD_FILIAL_CADASTRO = E.COD_FILIAL, 2, 1), 0)) as NO_VEICULO
    from MANIFESTO M
    join FILIAL E on E.CNPJ = :emitente
    where M.MODELO = 58 and M.PROTOCOLO_TRANSMISSAO > '' and M.CHAVE_ACESSO <> :este
      and (M.QRCODE is null or M.QRCODE containing :ambiente)
      and coalesce(M.PROTOCOLO_ENCERRAMENTO, '') = '' and coalesce(M.PROTOCOLO_CANCELAMENTO, '') = ''
      and (M.COD_FILIAL_CADASTRO = E.COD_FILIAL and M.DATA_IMPRESSAO < :mes
        or M.MDFE_PLACA1 = :placa
          and (left(M.MDFE_DESTINO, 2) = :fim or left(M.MDFE_DESTINO, 2) = :inicio and left(M.MDFE_ORIGEM, 2) = :fim
            or M.DATA_IMPRESSAO < :dias and (select count(*) from MANIFESTO_PERCURSO P
              where P.COD_MANIFESTO = M.COD_MANIFESTO and P.COD_FILIAL = M.COD_FILIAL_CADASTRO
              and P.MODELO = M.MODELO) <= 2)))";

bool umSoDocumento(const TMDFe &MDFe)
{
    size_t documentos = 0;
    for (const auto &cidade : MDFe.infDoc.infMunDescarga) documentos += cidade.infCTe.size();
    return documentos == 1;
}

} // namespace

QString Frases(const std::vector<Impedimento> &impedimentos)
{
    QStringList frases;
    for (const Impedimento &impedimento : impedimentos)
        if (impedimento.existe) frases << impedimento.frase;
    return frases.join(u'\n');
}

QString ImpedimentosDoMDFe(const TMDFe &MDFe)
{
    const TIde &ide = MDFe.Ide;
    const Temit &emitente = MDFe.emit_;
    const TinfANTT &antt = MDFe.rodo.infANTT;
    const auto &cavalo = MDFe.rodo.veicTracao;
    const auto &carga = ide.infMunCarrega.Items(0);
    const auto &descarga = MDFe.infDoc.infMunDescarga.Items(0);
    const auto &condutor = cavalo.condutor.Items(0);
    const QString NCM = MDFe.prodPred.NCM, CIOT = antt.infCIOT.empty() ? QString() : antt.infCIOT.front().CIOT;
    const QString seguradora = MDFe.seg.empty() ? QString() : MDFe.seg.front().xSeg;
    const QString apolice = seguradora.isEmpty() ? QString() : MDFe.seg.front().nApol.trimmed();
    const bool comVale = !antt.valePed.disp.empty();
    const TdispCollectionItem vale = comVale ? antt.valePed.disp.front() : TdispCollectionItem();
    const QString destino = "A cidade %1, da rota, precisa do código do IBGE: confira-a em Rotas, Destino.";
    const bool comRota = !carga.xMunCarrega.isEmpty() || !descarga.xMunDescarga.isEmpty();
    // Who has corrected the route still has the states of the other one.
    const bool direto = ide.UFIni == ide.UFFim || saoVizinhos(ide.UFIni, ide.UFFim);

    std::vector<Impedimento> lista{
        {descarga.infCTe.empty(), "O manifesto não tem CT-e: inclua-os na página Conhecimentos."},
        {!ide.dhEmi.isValid(), "Informe a data da viagem."},
        {ide.dhEmi.isValid() && ide.dhEmi < Clock::now().addDays(-30),
         "A data da viagem, " + ide.dhEmi.toString("dd/MM/yyyy") + ", passou há mais de 30 dias: corrija-a."},
        {!percursoValido(ide),
         QString(direto ? "Deixe vazia a página Percurso: de %1 a %2 não é preciso passar por outro estado."
                        : "Informe, na página Percurso, os estados entre %1 e %2, na ordem da viagem e sem esses dois.")
             .arg(ide.UFIni, ide.UFFim)},
        {!comRota, "Informe a rota do manifesto."},
        {comRota && !cidadeValida(carga.cMunCarrega, ide.UFIni), destino.arg(carga.xMunCarrega)},
        {comRota && !cidadeValida(descarga.cMunDescarga, ide.UFFim), destino.arg(descarga.xMunDescarga)},
        {seguradora.isEmpty(), "Informe a seguradora do manifesto, na página Seguradora."},
        {!seguradora.isEmpty() && apolice.isEmpty(),
         "A seguradora " + seguradora + " não tem número de apólice: informe-o no cadastro de Seguradoras."},
        {apolice.size() > 20, "A apólice da seguradora " + seguradora +
                                  " tem mais de 20 caracteres: informe uma só, no cadastro de Seguradoras."},
        {SoNumeros(antt.RNTRC).size() != 8, "Informe o RNTRC da filial, de 8 dígitos, no cadastro de Filiais."},
        {condutor.xNome.size() < 2 || !CPFValido(condutor.CPF), "Informe um motorista com nome e CPF certos."},
        {!CIOT.isEmpty() && !digitos(CIOT, 12),
         "O CIOT tem 12 dígitos, sem os 4 do código verificador: corrija-o na página Dados."},
        {vale.nCompra.size() > 20 || !digitos(vale.nCompra, int(vale.nCompra.size())),
         "O comprovante do vale-pedágio tem só dígitos, 20 no máximo: corrija-o na página Dados."},
        {comVale && !CNPJValido(vale.CNPJForn), "Informe o CNPJ do fornecedor do vale-pedágio, na página Dados."},
        {comVale && vale.vValePed.isZero(), "Informe o valor do vale-pedágio, na página Dados."},
        {!NCM.isEmpty() && !digitos(NCM, 8), "O NCM da carga tem 8 dígitos: corrija-o na página Dados."}};
    if (umSoDocumento(MDFe)) {
        const QString cep = "O manifesto tem um só CT-e: informe o CEP do %1 no cadastro de Clientes.\n"
                            "Se ele é de outro país, use o CEP da alfândega.";
        lista.push_back({MDFe.prodPred.infLocalCarrega.CEP == 0, cep.arg("remetente")});
        lista.push_back({MDFe.prodPred.infLocalDescarrega.CEP == 0, cep.arg("destinatário")});
    }
    ConfereFilial(lista, emitente);
    confereVeiculo(lista, cavalo.placa, cavalo.prop);
    for (const auto &reboque : MDFe.rodo.veicReboque) {
        confereVeiculo(lista, reboque.placa, reboque.prop);
        lista.push_back({reboque.placa == cavalo.placa,
                         "O veículo " + cavalo.placa + " está duas vezes no manifesto: corrija-o na página Dados."});
    }
    return Frases(lista);
}

QString DuvidasDoMDFe(const TMDFe &MDFe)
{
    const TinfANTT &antt = MDFe.rodo.infANTT;
    const auto &cavalo = MDFe.rodo.veicTracao;
    const QString doCavalo = SoNumeros(MDFe.rodo.RNTRC);
    const bool deOutro = cavalo.prop == Tprop() && doCavalo.size() == 8 && doCavalo != SoNumeros(antt.RNTRC);
    const bool lotacao = umSoDocumento(MDFe), autonomo = MDFe.Ide.tpTransp == TTransportadorMDFe::ttTAC;
    return Frases({{deOutro, "O veículo " + cavalo.placa + " vai como próprio, e o RNTRC dele não é o da filial: "
                             "confira o RNTRC e o proprietário no Cadastro de Veículo."},
                   {antt.infCIOT.empty(), "Informe o CIOT da viagem, na página Dados."},
                   {lotacao && MDFe.prodPred.NCM.isEmpty(),
                    "O manifesto tem um só CT-e: informe o NCM da carga, na página Dados."},
                   {(lotacao || autonomo) && antt.infPag.empty(),
                    QString(lotacao ? "O manifesto tem um só CT-e" : "O veículo é de um autônomo")
                        + ": cadastre um convênio de cobrança com banco e agência."}});
}

QString ManifestosAbertos(const TMDFe &MDFe, QDate hoje)
{
    const auto estado = [](int cidade) { return QString::number(cidade).left(2); };
    const Linha linha = LeLinha(abertos, {{"emitente", MDFe.emit_.CNPJCPF},
                                          {"este", MDFe.infMDFe.Id.right(44)},
                                          {"ambiente", "tpAmb=" + TpAmbParaCodigo(MDFe.Ide.tpAmb)},
                                          {"placa", MDFe.rodo.veicTracao.placa},
                                          {"inicio", estado(MDFe.Ide.infMunCarrega.Items(0).cMunCarrega)},
                                          {"fim", estado(MDFe.infDoc.infMunDescarga.Items(0).cMunDescarga)},
                                          {"dias", hoje.addDays(-5)},
                                          {"mes", hoje.addDays(-30)}});
    if (linha.texto("NUMEROS").isEmpty()) return {};
    constexpr const char *daCargaDele[] = { // on another lorry; on this one, for another branch; for this one
        "Se a carga dele ainda está na estrada, faça depois outro manifesto para ela.",
        "Se a carga dele continua no veículo e vai para o mesmo estado, passe-a para outro veículo:\n"
        "um manifesto só leva os CTRC de uma filial.",
        "Se a carga dele continua no veículo e vai para o mesmo estado, inclua os CTRC dele neste."};
    constexpr auto deOutroEstado = // with the route of the first one, the authority would refuse it in turn
        "\nSe vai para outro estado, faça depois outro manifesto para ela, a partir de onde o veículo está.";
    const int noVeiculo = linha.numero("NO_VEICULO");
    return "Encerre antes o manifesto " + linha.texto("NUMEROS") + ".\n" + daCargaDele[noVeiculo]
           + (noVeiculo ? deOutroEstado : "")
           + "\nSe já foi encerrado em outro lugar, use \"Verificar\" nele.";
}

QString AmbientesDiferentes(const TMDFe &MDFe)
{
    const bool teste = MDFe.Ide.tpAmb == TdfeTipoAmbiente::taHomologacao;
    const QString dosCTes = LeLinha("select first 1 HAMBIENTE_CTE as CTES from PARAMETROS_CTRC").texto("CTES");
    return Frases({{teste && dosCTes == u"Produção",
                    "O ambiente dos MDF-es é homologação, e este não teria valor fiscal: mude-o em Parâmetros, "
                    "Manifesto."},
                   {!teste && dosCTes == u"Homologação",
                    "O ambiente dos CT-es é homologação, e estes não têm valor fiscal: mude-o em Parâmetros, CTRC, "
                    "CT-e."}});
}
