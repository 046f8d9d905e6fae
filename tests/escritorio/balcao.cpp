// What the varied office does from day to day: quotes, several notas in one bill, labels, goods that go home,
// customers who don't pay, and what the other branch has issued. Days go by, and the last month's books are closed.
#include "variado.h"

#include "app/DataModulo.h"
#include "dfe/chave.h"

std::vector<Sorteado::Tarefa> Variado::doBalcao()
{
    return {
        {"fechar o mês", 1, [this] { fechaMes(); }},
        {"cotar e digitar", 2, [this] { cotaEDigita(); }},
        {"levar gado", 1, [this] { levaGado(); }},
        {"fazer uma mudança", 1, [this] { fazMudanca(); }},
        {"devolver", 2,
         [this] {
             devolve(ctrc(autorizado + " and " + comMercadoria + " and COD_ROTA in (1, 2) and " + digitadosAqui()
                          + " and CTRC_COBRAVEL(CODIGO, COD_FILIAL)")); // what replaces it has the same goods
         }},
        {"transmitir em lote", 1, [this] { transmiteEmLote(); }},
        {"trocar a nota", 2,
         [this] { trocaNota(ctrc("PROTOCOLO_TRANSMISSAO is null and COD_DUPLICATA is null and " + digitadosAqui())); }},
        {"reimprimir", 1, [this] { reimprime(ctrc(autorizado)); }},
        {"etiquetar", 1, [this] { etiqueta(ctrc(autorizado)); }},
        {"acertar a data", 1,
         [this] {
             acertaData(ctrc("PROTOCOLO_TRANSMISSAO is null and COD_DUPLICATA is null and DATA_EMISSAO < '"
                             + Clock::today().toString(Qt::ISODate) + u'\''));
         }},
        {"entregar pela outra filial", 1, [this] { entregaDaOutraFilial(); }},
        {"suspender cliente", 1, [this] { suspende(um({"90740004000107", "90750005000124"})); }}};
}

void Variado::confere(bool certo, const QString &senao) const
{
    if (!certo) throw std::logic_error((senao + "; " + m_ajustes.join(", ")).toStdString());
}

// From then on that month's bills stay as they are.
void Variado::fechaMes()
{
    const QDate fim = Clock::today().addDays(-Clock::today().day());
    for (const char *livro : {"DeEntrada", "DeSaida", "Apuracao"})
        abre(QString("Faturamento.LivrosDeRegistros.") + livro, [&](Tela tela) {
            tela.digita({{"edtDataInicio", fim.addDays(1 - fim.day())}, {"edtDataFim", fim}}).grava();
        });
}

void Variado::incluiNotas(Tela ctrc, const NotaDeTeste &primeira)
{
    for (int mais = sorteia(1, 2); mais > 0; --mais) {
        NotaDeTeste outra = nota(primeira.emitente.CNPJCPF, primeira.destinatario.CNPJCPF);
        outra.modFrete = primeira.modFrete;
        outra.gravar("NFe\\IMPORTADAS\\");
        ctrc.aperta("btnImportar", {[&](Tela nfe) { nfe.digita({{"edtChaveNfe", outra.chave()}}).grava(); }});
    }
}

// What was quoted is charged, be it by a bill or by a dispatch note.
void Variado::cotaEDigita()
{
    const Carga carga = novaCarga();
    const auto depois = qScopeGuard([this, antes = conversa.recusa] { conversa.recusa = antes; });
    conversa.recusa << "Deseja utilizar a tabela do"; // a quote knows the payer's alone
    const Money cotado = cota(carga);
    const qint64 numero = digitaConhecimento(carga);
    cargas()[numero] = carga;
    const Money cobrado = doCtrc("VALOR_TOTAL", numero).value<Money>(), minuta = despacha(carga);
    const QVariant tabela = consulta("select COD_TABELA from CLIENTE where COD_CLIENTE = :pagador",
                                     {{"pagador", doCtrc("COD_PAGADOR", numero)}});
    const QVariant promocao = promocaoDe(tabela, carga.rota);             // only bills go by it
    const bool comImposto = Dados->tbParametro_CTRC.flag("IMBUTIR_ICMS"); // on top of what the tables say
    const auto papel = [&](const QVariant &tabela) {
        const NotaDeTeste &nota = carga.nota;
        return peloPapel({nota.vNF(), nota.pesoB, carga.cubado, nota.volumes}, carga.tipo, carga.outras, carga.rota,
                         tabela);
    };
    const bool isento = doCtrc("ALIQUOTA", numero).value<Money>().isZero(); // a dispatch note then has no tax on top
    const Money impresso = comImposto ? cotado : papel(tabela),
                despachado = comImposto && isento ? papel(tabela) : impresso,
                promovido = promocao.isNull() ? impresso
                            : comImposto      ? cobrado
                                              : papel(promocao);
    const auto igual = [](Money um, Money outro) { return (um - outro).rounded(1).isZero(); }; // a bill is in cents
    confere(igual(cotado, impresso) && igual(minuta, despachado) && igual(cobrado, promovido),
            QStringLiteral("CTRC %1: %2 quoted, %3 charged, %4 by a dispatch note, %5 or %6 in the printed tables")
                .arg(numero)
                .arg(cotado.toText(), cobrado.toText(), minuta.toText(), impresso.toText(), promovido.toText()));
}

// To the slaughterhouse, or to the farmer's other farm, which has a registration of its own.
void Variado::levaGado()
{
    const NotaDeTeste::Parte fazendas[] = {{fazendeiro, "JOSÉ DA SILVA", "", "110042490114", "ESTRADA DO BOI", "SN", "",
                                            "ZONA RURAL", "3509502", "Campinas", "SP", "13054750", "1932254100"},
                                           {fazendeiro, "JOSÉ DA SILVA", "", "9050020310", "FAZENDA DOIS IRMÃOS", "SN",
                                            "", "ZONA RURAL", "4106902", "Curitiba", "PR", "80420111", "4132254100"}};
    const bool naMatriz = Dados->qrFilial.integer("COD_FILIAL") == 1;
    const QString frigorifico = naMatriz ? "90730003000173" : "90720002000148";
    Carga carga{.nota = nota(frigorifico, frigorifico), .rota = naMatriz ? 1 : 2};
    carga.nota.serie = 920;
    carga.nota.emitente = fazendas[naMatriz ? 0 : 1];
    if (umaEm(2)) carga.nota.destinatario = fazendas[naMatriz ? 1 : 0];
    const qint64 numero = digitaConhecimento(carga);
    confere(doCtrc("UF_COLETA || UF_ENTREGA", numero) == (naMatriz ? "SPPR" : "PRSP"),
            QStringLiteral("The oxen of CTRC %1 go elsewhere").arg(numero));
    transmite(numero);
}

// Household goods have no nota, and whoever moves may have them carried at somebody else's cost.
void Variado::fazMudanca()
{
    const bool naMatriz = Dados->qrFilial.integer("COD_FILIAL") == 1;
    const QString emCuritiba = "90020030053";
    qint64 numero = 0;
    abre("btnCTRC", [&](Tela ctrc) {
        ctrc.novo().digita({{"edtCnpjOrigem", naMatriz ? mudouSe : emCuritiba},
                            {"edtCnpjDestino", naMatriz ? emCuritiba : mudouSe},
                            {"edtCodRota", naMatriz ? 1 : 2},
                            {"COD_CFOP", 6359},
                            {"TOMADOR_SERVICO", um({"REMETENTE", "DESTINARIO"})},
                            {"edtCodEspecieMercadoria", 2}});
        if (umaEm(3)) ctrc.digita({{"edtCnpjConsignatario", "90740004000107"}, {"TOMADOR_SERVICO", "RECEBEDOR"}});
        ctrc.aperta("btnNotasFiscais", {[this](Tela lista) {
                        lista.digita({{"NUM_NOTA", QString::number(sorteia(1, 9999))},
                                      {"SERIE", 1},
                                      {"DATA_CAD", Clock::today()},
                                      {"VALOR", sorteia(1000, 90'000)},
                                      {"PESO", sorteia(100, 6000)},
                                      {"VOLUMES", sorteia(1, 200)},
                                      {"NOTA_CFOP", 6359}});
                        lista.grava();
                    }});
        ctrc.aperta("btnTiposMercadoria", {escolheMercadorias(Carga())});
        numero = ctrc.grava()["CODIGO"].toLongLong();
    });
    transmite(numero);
}

// Refused goods go home with the nota with which they came, from the branch where they are. Who had them sent pays for
// that, too.
void Variado::devolve(qint64 numero)
{
    if (!cargas().contains(numero)) return;
    Carga volta = cargas()[numero];
    cargas().erase(numero); // they are on their way once
    volta.rota = 3 - volta.rota;
    trabalhaNa(volta.rota == 1 ? 1 : 2);
    volta.complementa = [&volta](Tela ctrc) {
        const NotaDeTeste &nota = volta.nota;
        ctrc.digita({{"edtCnpjOrigem", nota.destinatario.CNPJCPF},
                     {"edtCnpjDestino", nota.emitente.CNPJCPF},
                     {"TOMADOR_SERVICO", nota.modFrete == 1 ? "REMETENTE" : "DESTINARIO"}})
            .aperta("btnTiposMercadoria", {escolheMercadorias(volta)}); // again, for who pays now
    };
    const auto depois = qScopeGuard([this, antes = conversa.recusa] { conversa.recusa = antes; });
    conversa.recusa.removeOne("já foi cadastrado"); // their nota was
    digitaConhecimento(volta);
}

// What was typed in these days goes out in one go, each bill with its paper.
void Variado::transmiteEmLote()
{
    const auto autorizados = [] {
        return numeros("select CODIGO from CTRC where PROTOCOLO_TRANSMISSAO > '' and COD_FILIAL = :filial",
                       {{"filial", Dados->qrFilial.value("COD_FILIAL")}});
    };
    const QList<qint64> antes = autorizados();
    const std::optional<QString> recusa = tenta([this] { // the last one's stops nothing
        abre("Transporte.CTRC.AcoesEmLote", [](Tela lote) {
            lote.escolhe("rdgTipo", 1)
                .digita({{"edtDataIni", Clock::today().addDays(-5)}, {"edtDataFim", Clock::today()}})
                .aperta("btnTransmitir");
        });
    });
    for (const qint64 numero : autorizados())
        if (!antes.contains(numero)) conferePapel(numero);
    if (!recusa.value_or(QString()).isEmpty()) throw std::runtime_error(recusa->toStdString());
}

// The sender has cancelled his nota, and issued another one, perhaps for somebody else.
void Variado::trocaNota(qint64 numero)
{
    if (!Dados->tbParametro_CTRC.flag("TIPO_MERCADORIA_APTO_ALTERACAO")) return; // its price would stay
    Carga nova = novaCarga(), &antes = cargas()[numero];
    const NotaDeTeste &nota = nova.nota;
    if (nota.emitente.CNPJCPF != antes.nota.emitente.CNPJCPF) return;
    nota.gravar("NFe\\IMPORTADAS\\");
    const int notas = doCtrc("(select count(*) from NOTAS_FISCAIS_CTRC where COD_CTRC = CTRC.CODIGO "
                             "and COD_FILIAL_CTRC = CTRC.COD_FILIAL)",
                             numero)
                          .toInt();
    comConhecimento(numero, [&](Tela ctrc) {
        ctrc.edita().aperta("btnNotasFiscais", {[notas](Tela lista) {
                                for (int uma = 0; uma < notas; ++uma) lista.aperta("BtEditar").aperta("BtExcluir");
                            }});
        ctrc.aperta("btnImportar", {[&](Tela nfe) { nfe.digita({{"edtChaveNfe", nota.chave()}}).grava(); }});
        ctrc.digita({{"COD_CFOP", nota.emitente.UF == nota.destinatario.UF ? 5352 : 6352}}).grava();
    });
    nova.complementa = antes.complementa;
    antes = nova;
    confere(doCtrc("COD_CLIENTE_DESTINO", numero).toString().startsWith(nota.destinatario.CNPJCPF),
            QStringLiteral("CTRC %1 goes to whom its former nota named").arg(numero));
    conferePreco(numero);
}

// A copy of its paper, whatever became of it since.
void Variado::reimprime(qint64 numero)
{
    comConhecimento(numero, [](Tela ctrc) { ctrc.aperta("btnImprimir"); });
    conferePapel(numero);
}

void Variado::conferePapel(qint64 numero)
{
    const QString chave = ChaveAcessoEmGrupos(doCtrc("CHAVE_ACESSO", numero).toString()),
                  total = doCtrc("VALOR_TOTAL", numero).value<Money>().toText();
    confere(std::ranges::any_of(
                impressos,
                [&](const Document &dacte) { return !dacte.find(chave, 1).empty() && !dacte.find(total, 1).empty(); }),
            QStringLiteral("CTRC %1 goes without its paper").arg(numero));
}

void Variado::etiqueta(qint64 numero)
{
    comConhecimento(numero, [](Tela ctrc) { ctrc.aperta("btnEtiquetas"); });
    const int folhas = impressos.empty() ? 0 : impressos[0].pageCount();
    const QVariant volumes = doCtrc("(select sum(VOLUMES) from NOTAS_FISCAIS_CTRC where COD_CTRC = CTRC.CODIGO "
                                    "and COD_FILIAL_CTRC = CTRC.COD_FILIAL)",
                                    numero);
    confere(folhas == volumes.toInt(),
            QStringLiteral("CTRC %1 has %2 volumes and %3 labels").arg(numero).arg(volumes.toString()).arg(folhas));
}

// The authority takes no bill that is a week old.
void Variado::acertaData(qint64 numero)
{
    comConhecimento(numero, [](Tela ctrc) { ctrc.edita().digita({{"DATA_EMISSAO", Clock::today()}}).grava(); });
    transmite(numero);
}

void Variado::entregaDaOutraFilial()
{
    const qint64 outra = 3 - Dados->qrFilial.integer("COD_FILIAL");
    const qint64 numero = umDos("select CODIGO from CTRC where DATA_EMISSAO is not null and CANCELADO = 'F' "
                                "and DATA_ENTREGA is null and COD_FILIAL = "
                                + QString::number(outra));
    abre("Transporte.ControleDeEntregas.ControleDeSaidaParaEntregas", [&](Tela saida) {
        saida.novo().digita({{"edtDataSaida", Clock::today()},
                             {"edtMotorista", "90030040051"},
                             {"edtPlaca", "JQS2B04"},
                             {"edtFilial", outra},
                             {"edtCodCTRC", numero}});
        saida.aperta("BitBtn5").grava();
    });
    if (umaEm(3)) return; // nobody was at home
    abre("Transporte.ControleDeEntregas.MercadoriasEntreguesPorMotoristas", [&](Tela entregas) {
        entregas.digita({{"edtDataEntrega", Clock::today()}, {"edtFilial", outra}, {"edtCodCtrc", numero}});
        entregas.aperta("btnAdd").grava();
    });
}

// He doesn't pay, or has paid by now.
void Variado::suspende(const QString &cnpj)
{
    const int situacao = consulta("select COD_STATUS from CLIENTE where CNPJ = :cnpj", {{"cnpj", cnpj}}).toInt();
    abre("btnCliente", [&](Tela cliente) {
        cliente.mostra("CNPJ", cnpj).edita().digita({{"COD_STATUS", situacao == 1 ? 5 : 1}});
        cliente.grava({[](Tela porque) { porque.digita({{"edtDescricao", "COBRANÇA"}}).grava(); }});
    });
}
