// A bill filled from the shipper's NF-e.
#include "app/Pergunta.h"
#include "app/RotinasSistema.h"
#include "base/rotinas.h"
#include "ctrc/bill/NotasFiscaisCTRC.h"
#include "ctrc/bill/TransporteDaNota.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "ctrc/cte/InformeChaveNfe.h"
#include "issuing/DMCTE.h"
#include "ui/errors.h"

#include <QApplication>
#include <QScopedValueRollback>
#include <QTimer>

namespace {

// A farmer has a registration for each farm. Empty when this is none, or the user says no.
Registro cadastraFazenda(const ClienteDaNota &cliente, bool comRegime)
{
    const DataRow dele = Dados->IB_Frelvano.row("select first 1 * from CLIENTE where CNPJ = :documento "
                                                "order by COD_CLIENTE", {{"documento", cliente.documento}});
    if (!cliente.ehPessoa()
        || !Message::confirm(QStringLiteral("O cadastro de %1 tem outra inscrição estadual.\r\n"
                                            "Esta NFe é da inscrição %2, em %3.\r\n\r\n"
                                            "É outra fazenda do mesmo dono? Sim: ela também fica cadastrada.")
                                 .arg(dele["RAZAOSOCIAL"].toString(), cliente.inscricao, cliente.cidade)))
        return {};
    return CadastraClienteNFe(cliente, comRegime, dele);
}

QList<DataRow> cadastrosDele(const QString &documento)
{
    return Dados->IB_Frelvano.rows("select COD_CLIENTE, INSCRICAO from CLIENTE where CNPJ = :documento "
                                   "and COD_STATUS is not null", {{"documento", documento}}); // as the bill lists them
}

// Without a registration it may be any place of his.
bool deOutraInscricao(const DataSet &cadastro, const ClienteDaNota &cliente)
{
    const qint64 daNota = NumeroDaInscricao(cliente.inscricao),
                 dele = NumeroDaInscricao(cadastro.string("INSCRICAO"));
    return cadastro.string("CNPJ") == cliente.documento && daNota != 0 && dele != 0 && daNota != dele;
}

// The nota is for another farm of his that is registered, too.
bool outraFazenda(const DataSet &cadastro, const ClienteDaNota &cliente)
{
    return deOutraInscricao(cadastro, cliente)
           && std::ranges::any_of(cadastrosDele(cliente.documento), [&](const DataRow &um) {
                  return NumeroDaInscricao(um["INSCRICAO"].toString()) == NumeroDaInscricao(cliente.inscricao);
              });
}

void importaParte(CampoDeParte &campo, const DataSet &atual, const ClienteDaNota &cliente, bool comRegime)
{
    const bool ele = atual.hasRow() && DocumentoNaNota(atual) == cliente.documento;
    if (ele && !deOutraInscricao(atual, cliente)) return;
    if (cliente.documento.isEmpty()) return campo.Limpa(); // the user picks him
    // A farmer may have a register for each farm: the nota has the registration of one. One without it is his house. A
    // company's may be any place of its, as those of a builder's sites.
    const qint64 daNota = NumeroDaInscricao(cliente.inscricao);
    const auto numero = [](const DataRow &um) { return NumeroDaInscricao(um["INSCRICAO"].toString()); };
    QList<DataRow> dele = cadastrosDele(cliente.documento);
    const bool conhecido = !dele.isEmpty();
    if (!conhecido && !CadastraClienteNFe(cliente, comRegime)) return campo.Limpa();
    const bool naFazenda =
        cliente.ehPessoa() && std::ranges::any_of(dele, [&](const DataRow &um) { return numero(um) == daNota; });
    dele.removeIf([&](const DataRow &um) { return numero(um) != daNota && (numero(um) != 0 || naFazenda); });
    if (daNota != 0 && dele.size() == 1 && numero(dele.first()) == daNota)
        return campo.Repete({{"COD_CLIENTE", dele.first()["COD_CLIENTE"]}}, CampoDeParte::Origem::Digitada);
    if (conhecido && daNota != 0 && dele.isEmpty())
        if (const Registro fazenda = cadastraFazenda(cliente, comRegime))
            return campo.Repete({{"COD_CLIENTE", fazenda["COD_CLIENTE"]}}, CampoDeParte::Origem::Digitada);
    if (ele && dele.isEmpty()) return;
    campo.Posiciona({{"COD_CLIENTE", {}}}); // whoever stood there isn't the nota's
    campo.setValue(cliente.documento);
    campo.Toma();
}

// Of the parties and of who pays.
bool dizemOMesmo(const TransporteDaNota &uma, const TransporteDaNota &outra)
{
    const auto dito = [](const TransporteDaNota &nota) {
        const ClienteDaNota &de = nota.origem.cliente, &para = nota.destino.cliente;
        return QStringList{de.documento, de.inscricao, para.documento, para.inscricao, nota.tomador, nota.quemRecebe()};
    };
    return dito(uma) == dito(outra);
}

} // namespace

// Goods that were refused go back with the nota with which they came, and who had them carried pays for that, too.
// But two customers may also send each other goods.
TransporteDaNota TfrmCadCTRC::TransporteNoCTRC(const nfe::TNFe &nota)
{
    TransporteDaNota dela = TransporteDaNota::de(nota);
    const QString deQuem = dela.origem.cliente.documento, paraQuem = dela.destino.cliente.documento;
    const Partes doCtrc = PartesEPagador();
    if (nota.Ide.tpNF == TdfeTipoNFe::tnEntrada || deQuem.isEmpty() || paraQuem.isEmpty() || deQuem == paraQuem
        || doCtrc.remetente != paraQuem || doCtrc.destinatario != deQuem
        || (!m_edicao.volta && qrNotasCtrc.isEmpty() && m_edicao.daNota == doCtrc))
        return dela;
    if (!m_edicao.volta
        && !Message::confirm(QStringLiteral("Esta NFe é de %1 para %2, e o CTRC vai no sentido contrário.\r\n"
                                            "A mercadoria volta com ela para %1?")
                                 .arg(qrClienteDestino.string("RAZAOSOCIAL"), qrClienteOrigem.string("RAZAOSOCIAL")),
                             Message::Answer::No))
        return dela;
    m_edicao.volta = true;
    dela.volta();
    return dela;
}

// The same where the nota was taken first, also before the bill was saved: its sender and its recipient have changed
// places.
void TfrmCadCTRC::MantemPagadorDaVolta()
{
    const Partes agora = PartesEPagador();
    std::optional<Partes> &antes = m_edicao.daNota ? m_edicao.daNota : m_edicao.gravadas;
    if (!antes || agora.remetente == agora.destinatario
        || agora != Partes{antes->destinatario, antes->remetente, antes->tomador})
        return;
    edtTomadorServico.setValue(NaOutraPonta(agora.tomador));
    antes = PartesEPagador();
    m_edicao.volta = true;
    EsqueceRecebedorDaNota(); // who had taken the goods in
}

// Who scans one nota after the other doesn't wait for a distant server. So each press begins an entry of m_lidas, and
// GuardaLida keeps there the digits that arrive before its window can open.
void TfrmCadCTRC::btnImportarClick()
{
    m_lidas << QString();
    m_cursorDaLeitura = focusWidget();
    if (isVisible()) QTimer::singleShot(0, this, &TfrmCadCTRC::ImportaLidas);
    else ImportaLidas();
}

void TfrmCadCTRC::GuardaLida(int &key)
{
    if (m_lidas.isEmpty() || m_lidas.last().endsWith(u'\r') || focusWidget() != m_cursorDaLeitura) return;
    constexpr int zero = '0', keypadZero = 96;
    const int digito = key - (key < keypadZero ? zero : keypadZero);
    if (key != u'\r' && (digito < 0 || digito > 9)) return;
    m_lidas.last() += key == u'\r' ? QChar(u'\r') : QChar(zero + digito);
    key = 0;
}

void TfrmCadCTRC::ImportaLidas()
{
    if (m_importandoLidas) return; // the loop below takes this one, too
    const QScopedValueRollback importando(m_importandoLidas, true);
    const auto importa = [this](const QString &lida) {
        if (!Editando()) return;
        TfrmInformeChaveNfe pergunta(DMCTE());
        pergunta.edtChaveNfe.setText(lida.trimmed());
        if (!lida.isEmpty()) // its other digits go behind these
            connect(qApp, &QApplication::focusChanged, &pergunta, [&pergunta] { pergunta.edtChaveNfe.end(false); });
        const bool pronta = lida.endsWith(u'\r') && pergunta.TemArquivo();
        if ((!pronta && pergunta.exec() != QDialog::Accepted) || !ImportaDadosNFe(pergunta.edtChaveNfe.text())) return;
        if (!qrClienteOrigem.hasRow()) edtCnpjOrigem.focus();
        else if (!qrClienteDestino.hasRow()) edtCnpjDestino.focus();
        else edtCodRota.focus();
    };
    while (!m_lidas.isEmpty()) Errors::guard(&btnImportar, [&] { importa(m_lidas.takeFirst()); });
}

bool TfrmCadCTRC::ImportaDadosNFe(const QString &chave)
{
    if (!Editando()) return false;
    const QString digitos = SoNumeros(chave);
    if (const QString objecao = TfrmInformeChaveNfe::Objecao(DMCTE(), digitos); !objecao.isEmpty())
        return Recusa({{}, objecao});

    const nfe::TNFe nota = DMCTE().NFe.NotasFiscais[0].NFe;
    const TransporteDaNota dela = TransporteNoCTRC(nota);
    const bool primeira = qrNotasCtrc.isEmpty();
    const auto notas = TelaDeNotas();
    if (!notas->BtInserir.isEnabled()) return Recusa({{}, notas->BtInserir.toolTip()}); // it names the missing right
    if (!ConfirmaValidade(DMCTE()) || (!primeira && !(notas->DoMesmoRemetente(digitos) && ConfirmaNota(dela))))
        return false;
    const Message::Answer resposta = primeira ? TrocaPelosDaNota(dela) : Message::Answer::No;
    if (resposta == Message::Answer::Cancel) return false;
    const bool troca = resposta == Message::Answer::Yes;
    m_edicao.deArquivos << digitos;
    AnotaNota(dela);
    if (primeira) EsqueceRecebedorDaNota();
    TomaPartesDaNota(dela, troca);
    UsaTela(*notas, UsoDaTela::NovoSemTela, {}, [&](TFrModeloCadastro &) { notas->Preenche(nota); });
    SegueNotasFiscais();
    SegueNota(dela, troca);
    return true;
}

// `troca`: also where the bill has others.
void TfrmCadCTRC::TomaPartesDaNota(const TransporteDaNota &dela, bool troca)
{
    // Whom a nota that was taken off has left as the recipient may be the sender of this one.
    if (troca && !dela.destino.podeSer(qrClienteDestino)) edtCnpjDestino.Limpa();
    if (troca || !qrClienteOrigem.hasRow())
        importaParte(edtCnpjOrigem, qrClienteOrigem, dela.origem.cliente, ImpostoPeloRegime());
    if (troca || !qrClienteDestino.hasRow())
        importaParte(edtCnpjDestino, qrClienteDestino, dela.destino.cliente, true);
}

// The wrong one was read first, and the right ones beside it, before the wrong one was taken off. Who pays otherwise
// than that one said goes on doing so.
void TfrmCadCTRC::SegueNotasQueFicam(const QString &primeira)
{
    const auto antes = m_edicao.notas.value(primeira), dela = NotaLida();
    if (!antes || !dela || antes == dela || !OutrosNaNota(*antes, false).isEmpty()) return;
    // Goods for several shops may travel on one bill, which then names one of those that still get some.
    const auto comoNoCtrc = [this](const TransporteDaNota &nota) { return OutrosNaNota(nota, false).isEmpty(); };
    for (int linha = 1; linha < qrNotasCtrc.countRows(); ++linha)
        if (const auto outra = NotaLida(linha);
            !outra || (!dizemOMesmo(*dela, *outra) && (comoNoCtrc(*dela) || comoNoCtrc(*outra))))
            return;
    const bool pagaOutro = antes->tomador != TbPrincipal.string("TOMADOR_SERVICO");
    QStringList outros = OutrosNaNota(*dela, !pagaOutro);
    if (antes->quemRecebe() != dela->quemRecebe()) outros << "outro recebedor";
    if (outros.isEmpty()) return;
    const bool varias = qrNotasCtrc.countRows() > 1; // which may have been freighted with the first by agreement
    const QString pergunta = varias ? "As notas que ficaram têm %1.\r\n"
                                      "Deseja trocar o que está no CTRC pelo que está na primeira?"
                                    : "A nota que ficou tem %1.\r\n"
                                      "Deseja trocar o que está no CTRC pelo que está nela?";
    if (varias || pagaOutro ? !Message::confirm(pergunta.arg(outros.join(" e ")))
                            : TrocaPelosDaNota(*dela) != Message::Answer::Yes)
        return;
    EsqueceRecebedorDaNota();
    TomaPartesDaNota(*dela, true);
    SegueNota(*dela, !pagaOutro);
}

// One that is taken in the notas' own window, for a bill whose parties are typed.
bool TfrmCadCTRC::AceitaNota(const nfe::TNFe &nota)
{
    LeNotas(); // others may have been entered there before
    const TransporteDaNota dela = TransporteNoCTRC(nota);
    if (!ConfirmaNota(dela)) return false;
    AnotaNota(dela);
    return true;
}

TfrmCadCTRC::Partes TfrmCadCTRC::PartesEPagador() const
{
    return {qrClienteOrigem.string("CNPJ"), qrClienteDestino.string("CNPJ"), TbPrincipal.string("TOMADOR_SERVICO")};
}

// Who is another one in this nota than in the bill.
QStringList TfrmCadCTRC::OutrosNaNota(const TransporteDaNota &dela, bool comTomador) const
{
    const QString tomador = TbPrincipal.string("TOMADOR_SERVICO");
    QStringList outros;
    if (!dela.origem.podeSer(qrClienteOrigem)) outros << "outro remetente";
    if (!dela.destino.podeSer(qrClienteDestino)) outros << "outro destinatário";
    for (const auto &[cadastro, cliente, qual] : {std::tuple(&qrClienteOrigem, &dela.origem.cliente, "remetente"),
                                                  {&qrClienteDestino, &dela.destino.cliente, "destinatário"}})
        if (outraFazenda(*cadastro, *cliente))
            outros << QStringLiteral("outra inscrição estadual do %1 (%2)").arg(qual, cliente->inscricao);
    if (comTomador && PagaUmaDasPontas(tomador) && !dela.tomador.isEmpty() && tomador != dela.tomador)
        outros << (dela.tomador == u"REMETENTE" ? "outro tomador (o remetente)" : "outro tomador (o destinatário)");
    return outros;
}

// The first nota brings the parties and the payer. What was typed before may be right all the same; what a nota brought
// that was taken off isn't.
Message::Answer TfrmCadCTRC::TrocaPelosDaNota(const TransporteDaNota &dela)
{
    if (m_edicao.daNota == PartesEPagador()) {
        if (PagaUmaDasPontas(m_edicao.daNota->tomador)) edtTomadorServico.setValue({}); // this one may leave him open
        return Message::Answer::Yes;
    }
    const QStringList outros = OutrosNaNota(dela, true);
    if (outros.isEmpty()) return Message::Answer::Yes;
    return Pergunta("Esta NFe tem " + outros.join(" e ") + ".\r\n"
                    "Deseja trocar o que está no CTRC pelo que está nela?\r\n\r\n"
                    "Não: ela é incluída, e o CTRC fica com o que tem.", Message::Answer::Yes);
}

// A further nota changes neither parties nor payer. Who freights those of several payers together by agreement is asked
// once for a bill.
bool TfrmCadCTRC::ConfirmaNota(const TransporteDaNota &dela)
{
    const QString doCtrc = TbPrincipal.string("TOMADOR_SERVICO");
    const bool comTomador = PagaUmaDasPontas(doCtrc) && !m_edicao.avisos.contains(dela.tomador);
    QStringList outros = OutrosNaNota(dela, comTomador);
    if (m_edicao.recebedor && *m_edicao.recebedor != dela.quemRecebe()) outros << "outro recebedor";
    else if (qrNotasCtrc.hasRow()) {
        const auto outra = [&](const QString &local, const PontaDaNota &ponta, const DataSet &cadastro) {
            const QString esta = dela.cidadeNomeada(cadastro, local == u"ENTREGA");
            return ponta.podeSer(cadastro) && esta != CidadeNaNota(local)
                   && esta != TbPrincipal.string("COD_IBGE_CIDADE_" + local);
        };
        if (outra("COLETA", dela.origem, qrClienteOrigem)) outros << "outro lugar da coleta";
        if (outra("ENTREGA", dela.destino, qrClienteDestino)) outros << "outro lugar da entrega";
    }
    if (!outros.isEmpty()
        && !Message::confirm("Esta NFe tem " + outros.join(" e ") + ".\r\nDeseja incluí-la assim mesmo?",
                             Message::Answer::No))
        return false;
    if (comTomador && doCtrc != dela.tomador) m_edicao.avisos << dela.tomador;
    return true;
}

void TfrmCadCTRC::AnotaNota(const TransporteDaNota &dela)
{
    m_edicao.notas[dela.chave] = std::make_shared<TransporteDaNota>(dela);
}

// What those of a stored bill say isn't stored with it.
void TfrmCadCTRC::ReleNotas()
{
    const Edicao semElas = m_edicao;
    for (int linha = 0; linha < qrNotasCtrc.fetchedRows(); ++linha)
        if (const QString chave = DaNota("NOTA_CHAVE_NFE", linha); !chave.isEmpty() && DMCTE().NFe_Carregar(chave))
            AnotaNota(TransporteDaNota::de(DMCTE().NFe.NotasFiscais[0].NFe));
    // What the first one has brought goes with it when it is taken off.
    const auto dela = NotaLida();
    if (!dela) return;
    m_edicao.recebedor = dela->quemRecebe();
    m_edicao.primeira = dela->chave;
    if (!dela->tomador.isEmpty() && OutrosNaNota(*dela, true).isEmpty()) m_edicao.daNota = PartesEPagador();

    // A file may have come after the save. Where the bill goes as without it, nobody has typed that town.
    const bool nomeiaCidade =
        !(CidadeNaNota("COLETA") + CidadeNaNota("ENTREGA") + CidadeNaNota("RECEBEDOR")).isEmpty();
    const auto vaiComoProposto = [this] {
        return std::ranges::all_of(LocaisDaRota().asKeyValueRange(), [this](const auto &local) {
            return local.second.ibge == TbPrincipal.string("COD_IBGE_CIDADE_" + local.first);
        });
    };
    if (!nomeiaCidade || vaiComoProposto()) return;
    const Edicao comElas = std::exchange(m_edicao, semElas);
    if (!vaiComoProposto()) m_edicao = comElas;
}

QString TfrmCadCTRC::DaNota(const QString &coluna, int linha) const
{
    return linha < qrNotasCtrc.fetchedRows() ? qrNotasCtrc.valueAt(linha, coluna).toString() : QString();
}

std::shared_ptr<const TransporteDaNota> TfrmCadCTRC::NotaLida(int linha) const
{
    return m_edicao.notas.value(DaNota("NOTA_CHAVE_NFE", linha));
}

// As the bill's first one has it, and not the party's register. A receiver whom it doesn't name is where he lives.
QString TfrmCadCTRC::CidadeNaNota(const QString &local) const
{
    const bool recebedor = local == u"RECEBEDOR", coleta = local == u"COLETA";
    const DataSet &cliente = recebedor ? qrConsignatario : coleta ? qrClienteOrigem : qrClienteDestino;
    const auto dela = NotaLida();
    return !dela || (recebedor && !dela->entregaA(cliente)) ? QString() : dela->cidadeNomeada(cliente, !coleta);
}

// Who has put the one that loads the goods, or takes them in, in the place of the seller or the buyer may still mean
// that he pays.
bool TfrmCadCTRC::ConfirmaPagadorDaNota()
{
    const Partes doCtrc = PartesEPagador();
    if (!m_edicao.daNota || m_edicao.daNota->tomador != doCtrc.tomador || !PagaUmaDasPontas(doCtrc.tomador))
        return true;
    const bool remetente = doCtrc.tomador == u"REMETENTE";
    const auto dele = remetente ? &Partes::remetente : &Partes::destinatario;
    const QString antes = *m_edicao.daNota.*dele, agora = doCtrc.*dele;
    if (antes.isEmpty() || antes == agora || m_edicao.avisos.contains(agora)) return true;
    const QVariant pagava = Dados->IB_Frelvano.value("select first 1 RAZAOSOCIAL from CLIENTE where CNPJ = :cnpj",
                                                     {{"cnpj", antes}});
    const QString paga = (remetente ? qrClienteOrigem : qrClienteDestino).string("RAZAOSOCIAL");
    const auto comCnpj = [&](const QString &nome, const QString &documento) { // a chain's shops have one name
        return pagava.toString() == paga ? nome + " (" + FormataCpfCnpj(documento) + ')' : nome;
    };
    if (!edtTomadorServico.confirm("O frete era de " + comCnpj(pagava.toString(), antes)
                                   + ", que não está mais no CTRC.\r\nÉ " + comCnpj(paga, agora)
                                   + " quem o paga?"))
        return false;
    m_edicao.avisos << agora;
    return true;
}

// A chain has its shops' goods taken in by a distribution centre, which each of their notas names. Whoever has received
// before isn't asked about. But what is kept at the carrier's own depot leaves it later with the same nota.
bool TfrmCadCTRC::TomaRecebedor(const TransporteDaNota &dela)
{
    if (qrConsignatario.hasRow() || !edtCnpjConsignatario.isWritable()) return false;
    const nfe::TLocal &local = dela.ondeRecebe();
    const bool nosso = dela.deposito.cMun != 0;
    const bool conhecido =
        !nosso
        && Ctrc().HouveOutro("COD_CONSIGNATARIO = (select first 1 COD_CLIENTE from CLIENTE where CNPJ = :cnpj)",
                             {{"cnpj", local.CNPJCPF}});
    if (!conhecido
        && !Message::confirm("Esta NFe manda entregar a mercadoria a\r\n" + PorExtenso(local) + "\r\nCNPJ "
                                 + FormataCpfCnpj(local.CNPJCPF) + "\r\n\r\n"
                                 + (nosso ? "Ela fica guardada lá?\r\n\r\nNão: segue até o destinatário."
                                          : "Deseja incluí-lo como recebedor do CTRC?"),
                             nosso ? Message::Answer::No : Message::Answer::Yes))
        return false;
    importaParte(edtCnpjConsignatario, qrConsignatario,
                 ClienteDoLocal(local), ImpostoPeloRegime());
    return qrConsignatario.hasRow();
}

// That of a nota that was taken off isn't the next one's.
void TfrmCadCTRC::EsqueceRecebedorDaNota()
{
    const QString antes = m_edicao.recebedor.value_or(QString());
    m_edicao.recebedor.reset();
    if (!antes.isEmpty() && qrConsignatario.string("CNPJ") == antes) edtCnpjConsignatario.Limpa();
}

// What it says otherwise than the registers is told once for a bill, however many notas say it. `troca`: the parties
// are the nota's, and the route is still to be chosen.
void TfrmCadCTRC::SegueNota(const TransporteDaNota &dela, bool troca)
{
    const bool pagaOutro =
        !edtTomadorServico.isEmpty() && (!troca || !PagaUmaDasPontas(TbPrincipal.string("TOMADOR_SERVICO")));
    // The bill may have kept who loads the goods, or takes them in, for the seller or the buyer who pays.
    const bool noCtrc = dela.tomador == u"REMETENTE" ? dela.origem.podeSer(qrClienteOrigem)
                                                     : dela.destino.podeSer(qrClienteDestino);
    if (!pagaOutro && noCtrc && !dela.tomador.isEmpty()) edtTomadorServico.setValue(dela.tomador);
    if (troca) m_edicao.daNota = PartesEPagador();
    CopiaDadosCTRCImpresso();
    const auto avisaCidade = [&](const QString &local, const PontaDaNota &ponta, const DataSet &cadastro,
                                 const QString &aviso) {
        const QString ibge = QString::number(ponta.lugar.cMun);
        const bool doCtrc = ponta.podeSer(cadastro) && !ponta.cidadeNomeada().isEmpty(); // the bill has it by itself
        if (!doCtrc && ponta.emOutraCidade(cadastro)
            && (troca || ibge != TbPrincipal.string("COD_IBGE_CIDADE_" + local)) && m_edicao.PrimeiraVez(local + ibge))
            Message::information(aviso + "\r\n" + PorExtenso(ponta.lugar) + "\r\n\r\nConfira a rota e a cidade da "
                                 + local.toLower() + '.');
    };
    ComparaCadastro(dela.origem, edtCnpjOrigem, qrClienteOrigem, dela.emissao);
    ComparaCadastro(dela.destino, edtCnpjDestino, qrClienteDestino, dela.emissao);
    avisaCidade("COLETA", dela.origem, qrClienteOrigem,
                "A mercadoria desta NFe não sai da cidade do remetente, mas de");
    const QString recebedor = dela.quemRecebe();
    const bool primeira = !m_edicao.recebedor;
    if (primeira) {
        m_edicao.recebedor = recebedor;
        m_edicao.primeira = dela.chave;
    }
    if (dela.deposito.cMun == 0 && !dela.destino.emOutraCidade(qrClienteDestino)
        && !dela.destino.emOutroEndereco(qrClienteDestino))
        return;
    if (!recebedor.isEmpty() && (qrConsignatario.string("CNPJ") == recebedor || (primeira && TomaRecebedor(dela))))
        return;
    avisaCidade("ENTREGA", dela.destino, qrClienteDestino,
                "A mercadoria desta NFe não vai para a cidade do destinatário, mas para");
}

void TfrmCadCTRC::ComparaCadastro(const PontaDaNota &ponta, CampoDeParte &campo, const Query &cadastro, QDate emissao)
{
    const ClienteDaNota &cliente = ponta.cliente;
    const QString inscricao = ponta.outraInscricao(cadastro), outro = ponta.outroEndereco(cadastro),
                  mudou = ponta.mudouSe(cadastro);
    if (!inscricao.isEmpty() && m_edicao.PrimeiraVez(cliente.documento + cliente.inscricao))
        Message::information(inscricao);
    if ((outro + mudou).isEmpty() || !m_edicao.PrimeiraVez(cliente.documento + cliente.cep + cliente.numero)) return;
    if (mudou.isEmpty()) return Message::information(outro);
    const QDate mudado = cadastro.date("ALTERACAO_END_TRANSPORTE");
    // He may have called. What stands there since he was registered is an earlier nota's.
    const bool corrigido = mudado > emissao && mudado > cadastro.date("DATA_CAD");
    if (Message::confirm(mudou, corrigido ? Message::Answer::No : Message::Answer::Yes)
        && MudaEnderecoNFe(cadastro.value("COD_CLIENTE"), cliente))
        campo.Rele();
}

// Whose party is only named now, or put right. What the nota says otherwise than its register is told then.
void TfrmCadCTRC::SegueNotasLidas()
{
    if (!m_edicao.recebedor) return; // the first one is still being followed
    for (int linha = 0; linha < qrNotasCtrc.fetchedRows(); ++linha)
        if (const auto dela = NotaLida(linha); dela && OutrosNaNota(*dela, false).isEmpty()) SegueNota(*dela, false);
}

// The CT-e has the address of the register of who takes the goods in. Each issuer writes a receiver's in its own way.
QString TfrmCadCTRC::EntregasDasNotas() const
{
    const bool comRecebedor = m_locaisPropostos.value("ENTREGA").parte == u"RECEBEDOR";
    QStringList todas;
    for (int linha = 0; linha < qrNotasCtrc.fetchedRows(); ++linha) {
        const auto dela = NotaLida(linha);
        if (!dela) continue;
        const PontaDaNota ponta = comRecebedor ? dela->recebedor() : dela->destino;
        const bool noutroLugar = comRecebedor
                                     ? ponta.eh(qrConsignatario) && ponta.emOutraCidade(qrConsignatario)
                                     : ponta.eh(qrClienteDestino) && ponta.emOutroEndereco(qrClienteDestino);
        if (noutroLugar && ponta.lugar.cMun == TbPrincipal.integer("COD_IBGE_CIDADE_ENTREGA"))
            todas << PorExtenso(ponta.lugar).replace("\r\n", ", ");
    }
    todas.removeDuplicates();
    return todas.isEmpty() ? QString() : "ENTREGAR EM " + todas.join("; ");
}
