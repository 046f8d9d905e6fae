// A bill filled from the shipper's NF-e.
#include "app/Pergunta.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "ctrc/bill/NotasFiscaisCTRC.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "ctrc/cte/InformeChaveNfe.h"
#include "customers/ClienteDaNota.h"
#include "data/format.h"
#include "issuing/Arquivos.h"
#include "issuing/DMCTE.h"
#include "ui/errors.h"

#include <QApplication>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTimer>

namespace {

ClienteDaNota clienteDaNota(const QString &documento, const QString &nome, const QString &fantasia,
                            const QString &inscricao, const nfe::TEndereco &endereco)
{
    return {.documento = documento,
            .razaoSocial = nome,
            .nomeFantasia = fantasia,
            .inscricao = inscricao,
            .telefone = endereco.fone,
            .logradouro = endereco.xLgr,
            .numero = endereco.nro,
            .complemento = endereco.xCpl,
            .bairro = endereco.xBairro,
            .cep = QString::number(endereco.CEP),
            .cidade = endereco.xMun,
            .codigoIbge = QString::number(endereco.cMun)};
}

// As the register has it. Some have a number and are no contributors all the same, as builders. Of a person without one
// it knows itself what to write.
QString inscricao(const nfe::TDest &destinatario)
{
    constexpr int cpf = 11;
    const bool contribuinte = destinatario.indIEDest != TdfeindIEDest::inNaoContribuinte;
    if (contribuinte && !destinatario.IE.isEmpty()) return destinatario.IE;
    if (destinatario.CNPJCPF.size() == cpf) return {};
    return destinatario.indIEDest == TdfeindIEDest::inIsento ? "ISENTO" : "N CONTRIBUINTE";
}

} // namespace

// From whom and where to whom and where. An entry nota is written by who gets the goods: bought from a farmer, or
// returned.
struct TransporteDaNota
{
    QString chave;
    ClienteDaNota remetente, destinatario;
    nfe::TLocal coleta, entrega;
    QDate emissao{};
    QString tomador{}; // empty where the nota leaves him open
};

namespace {

// The carrier's own warehouse writes notas for what it keeps, and those whose goods these are pay.
bool ehDaTransportadora(const ClienteDaNota &parte)
{
    constexpr int empresa = 8; // what follows tells its branches apart
    return parte.documento.left(empresa) == Dados->qrFilial.string("CNPJ").left(empresa);
}

TransporteDaNota transporteDa(const nfe::TNFe &nota)
{
    using enum nfe::TModalidadeFrete;
    const nfe::TEmit &emitente = nota.Emit;
    const nfe::TDest &dest = nota.Dest;
    TransporteDaNota dela{
        .chave = nota.infNFe.ID,
        .remetente = clienteDaNota(emitente.CNPJCPF, emitente.xNome, emitente.xFant, emitente.IE, emitente.enderEmit),
        .destinatario = clienteDaNota(dest.CNPJCPF, dest.xNome, dest.xNome, inscricao(dest), dest.EnderDest),
        .coleta = {emitente.enderEmit, {}, {}, {}},
        .entrega = {dest.EnderDest, {}, {}, {}},
        .emissao = nota.Ide.dEmi.date()};
    const bool entrada = nota.Ide.tpNF == TdfeTipoNFe::tnEntrada;
    if (entrada) std::swap(dela.remetente, dela.destinatario), std::swap(dela.coleta, dela.entrega);
    if (nota.Retirada.cMun != 0) dela.coleta = nota.Retirada;
    if (nota.Entrega.cMun != 0) dela.entrega = nota.Entrega;
    if (entrada) return dela; // by "frete por conta do remetente" one issuer means himself, the next one the farmer
    if (nota.Transp.modFrete == mfContaEmitente && !ehDaTransportadora(dela.remetente)) dela.tomador = "REMETENTE";
    if (nota.Transp.modFrete == mfContaDestinatario && !ehDaTransportadora(dela.destinatario))
        dela.tomador = "DESTINARIO";
    return dela;
}

const QString deVolta = "VOLTA"; // in m_edicao.avisos: the user has said that the goods go back

// A nota names no other payer. Whoever else was typed stays.
bool pagaUmaDasPontas(const QString &tomador) { return tomador == u"REMETENTE" || tomador == u"DESTINARIO"; }

QString naOutraPonta(const QString &tomador)
{
    return !pagaUmaDasPontas(tomador) ? tomador : tomador == u"REMETENTE" ? "DESTINARIO" : "REMETENTE";
}

qint64 numeroDaInscricao(const QString &inscricao) { return SoNumeros(inscricao).toLongLong(); } // 0: has none

// As a nota has it. Those abroad have none there, and can't be told apart.
QString documentoNaNota(const DataSet &parte)
{
    return parte.string("TIPO_CADASTRO") == u"E" ? QString() : parte.string("CNPJ");
}

bool mesmaParte(const DataSet &parte, const QString &documento)
{
    return !parte.hasRow() || documentoNaNota(parte) == documento;
}

bool ehPessoa(const ClienteDaNota &cliente)
{
    constexpr int cpf = 11;
    return cliente.documento.size() == cpf;
}

// A farmer has a registration for each farm. Empty when this is none, or the user says no.
Registro cadastraFazenda(const ClienteDaNota &cliente, bool comRegime)
{
    const DataRow dele = Dados->IB_Frelvano.row("select first 1 * from CLIENTE where CNPJ = :documento "
                                                "order by COD_CLIENTE", {{"documento", cliente.documento}});
    if (!ehPessoa(cliente)
        || !Message::confirm(QStringLiteral("%1 está cadastrado com outra inscrição estadual.\r\n"
                                            "Esta NFe é da inscrição %2, em %3.\r\n\r\n"
                                            "É outra fazenda dele? Sim: ela também fica cadastrada.")
                                 .arg(dele["RAZAOSOCIAL"].toString(), cliente.inscricao, cliente.cidade)))
        return {};
    return CadastraClienteNFe(cliente, comRegime, dele);
}

QList<DataRow> cadastrosDele(const QString &documento)
{
    return Dados->IB_Frelvano.rows("select COD_CLIENTE, INSCRICAO from CLIENTE where CNPJ = :documento",
                                   {{"documento", documento}});
}

// Without a registration it may be any place of his.
bool deOutraInscricao(const DataSet &cadastro, const ClienteDaNota &cliente)
{
    const qint64 daNota = numeroDaInscricao(cliente.inscricao),
                 dele = numeroDaInscricao(cadastro.string("INSCRICAO"));
    return cadastro.string("CNPJ") == cliente.documento && daNota != 0 && dele != 0 && daNota != dele;
}

// The nota is for another farm of his that is registered, too.
bool outraFazenda(const DataSet &cadastro, const ClienteDaNota &cliente)
{
    return deOutraInscricao(cadastro, cliente)
           && std::ranges::any_of(cadastrosDele(cliente.documento), [&](const DataRow &um) {
                  return numeroDaInscricao(um["INSCRICAO"].toString()) == numeroDaInscricao(cliente.inscricao);
              });
}

void importaParte(CampoDeParte &campo, const DataSet &atual, const ClienteDaNota &cliente, bool comRegime)
{
    const bool ele = atual.hasRow() && mesmaParte(atual, cliente.documento);
    if (ele && !deOutraInscricao(atual, cliente)) return;
    if (cliente.documento.isEmpty()) return campo.Limpa(); // the user picks him
    // A farmer may have a register for each farm: the nota has the registration of one. A register without one may be
    // any place of his, as those of a builder's sites.
    const qint64 daNota = numeroDaInscricao(cliente.inscricao);
    const auto numero = [](const DataRow &um) { return numeroDaInscricao(um["INSCRICAO"].toString()); };
    QList<DataRow> dele = cadastrosDele(cliente.documento);
    const bool conhecido = !dele.isEmpty();
    if (!conhecido && !CadastraClienteNFe(cliente, comRegime)) return campo.Limpa();
    dele.removeIf([&](const DataRow &um) { return numero(um) != 0 && numero(um) != daNota; });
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

// The bill's places follow from its parties' registers and its route. But a person has moved since, a farmer has
// several farms, and exports go to a port. Who is billed at his office has it in his register, and on his notas.
bool emOutraCidade(const nfe::TEndereco &naNota, const ClienteDaNota &cliente, const DataSet &cadastro)
{
    const QString cidade = QString::number(naNota.cMun);
    const auto dele = [&](const char *coluna) {
        return cadastro.hasRow() ? cadastro.string(coluna) : cliente.codigoIbge;
    };
    const QString transporte = dele("ENDERECO_ENTREGA_CIDADE_IBGE");
    const bool escritorio = cidade == cliente.codigoIbge && cidade == dele("ENDERECO_COBRANCA_CIDADE_IBGE");
    return naNota.cMun != 0 && !transporte.isEmpty() && cidade != transporte && !escritorio;
}

// Each issuer writes street, house and flat in its own way, as its customer typed them. A firm's halls have one gate.
bool mesmoEndereco(const ClienteDaNota &naNota, const DataSet &cadastro, const QString &endereco)
{
    const auto partes = [](const QString &texto) { // "AP.012" has ap and 12
        static const QRegularExpression palavraOuNumero(QStringLiteral("[a-z]+|[1-9][0-9]*"));
        QStringList todas;
        for (const QRegularExpressionMatch &uma : palavraOuNumero.globalMatch(Format::folded(texto).remove(u'.')))
            todas << uma.captured();
        return todas;
    };
    const auto dele = [&](const char *coluna) { return cadastro.string(endereco + coluna); };
    const QStringList rua = partes(naNota.logradouro), // its last word tells it from others, however it is shortened
        doCadastro = partes(dele("LOGRADOURO") + u' ' + dele("NUMERO") + u' ' + dele("COMPLEMENTO"));
    QStringList numeros = partes(naNota.numero + u' ' + (ehPessoa(naNota) ? naNota.complemento : QString()));
    numeros.removeIf([](const QString &parte) { return !parte[0].isDigit(); });
    const bool mesmoCep = naNota.cep.toInt() == dele("CEP").toInt() && !numeros.isEmpty();
    return dele("CIDADE_IBGE") == naNota.codigoIbge && (mesmoCep || rua.isEmpty() || doCadastro.contains(rua.last()))
           && std::ranges::all_of(numeros, [&](const QString &numero) { return doCadastro.contains(numero); });
}

bool estaNoCadastro(const ClienteDaNota &cliente, const DataSet &cadastro)
{
    return mesmoEndereco(cliente, cadastro, "ENDERECO_ENTREGA_")
           || mesmoEndereco(cliente, cadastro, "ENDERECO_COBRANCA_");
}

// A building site, or a shop of his: neither nota nor register has it as his own address.
bool emOutroEndereco(const nfe::TEndereco &naNota, const ClienteDaNota &cliente, const DataSet &cadastro)
{
    return naNota.cMun != 0 && (naNota.xLgr != cliente.logradouro || naNota.nro != cliente.numero)
           && !mesmoEndereco(clienteDaNota(cliente.documento, {}, {}, {}, naNota), cadastro, "ENDERECO_ENTREGA_");
}

// Who has moved, taken up a trade or given it up has another registration since, and a farmer has one for each farm.
// Empty when the register agrees.
QString outraInscricao(const ClienteDaNota &cliente, const DataSet &cadastro)
{
    const QString cadastrada = cadastro.string("INSCRICAO");
    if (cliente.inscricao.isEmpty() || cadastro.string("CNPJ") != cliente.documento
        || numeroDaInscricao(cliente.inscricao) == numeroDaInscricao(cadastrada))
        return {};
    return QStringLiteral("A inscrição estadual de %1\r\né %2 nesta NFe, e %3 no cadastro.\r\n\r\n"
                          "Confira o cadastro: o CTRC e o seu imposto seguem o que está lá.")
        .arg(cadastro.string("RAZAOSOCIAL"), cliente.inscricao, cadastrada);
}

// A person, and no farmer.
bool ehConsumidor(const ClienteDaNota &cliente, const DataSet &cadastro)
{
    return ehPessoa(cliente) && cadastro.string("CNPJ") == cliente.documento
           && numeroDaInscricao(cliente.inscricao) == 0 && numeroDaInscricao(cadastro.string("INSCRICAO")) == 0;
}

// People move, and have things sent to where they work. What the register has of them is an older nota's.
QString outroLugar(const ClienteDaNota &pessoa, const DataSet &cadastro)
{
    if (!ehConsumidor(pessoa, cadastro) || estaNoCadastro(pessoa, cadastro)) return {};
    const QString desde = cadastro.text("ALTERACAO_END_TRANSPORTE");
    return QStringLiteral("O endereço de %1 nesta NFe é\r\n%2\r\n\r\ne no cadastro%3 é\r\n%4\r\n\r\n"
                          "Deseja passar o cadastro, e com ele o CTRC, para o da NFe?")
        .arg(cadastro.string("RAZAOSOCIAL"),
             JuntaTextos({pessoa.logradouro, pessoa.numero, pessoa.complemento, pessoa.cidade}, ", "),
             desde.isEmpty() ? desde : ", desde " + desde + u',',
             JuntaTextos({cadastro.string("ENDERECO"), cadastro.string("ENDERECO_ENTREGA_CIDADE")}, ", "));
}

// Only for a customer registered today, by a nota that may have been the wrong one. An older register knows better.
QString outroEndereco(const ClienteDaNota &cliente, const DataSet &cadastro)
{
    if (ehConsumidor(cliente, cadastro) // who is asked about
        || cadastro.date("DATA_CAD") != Clock::today() || cadastro.string("CNPJ") != cliente.documento
        || cadastro.string("ENDERECO_ENTREGA_CIDADE_IBGE") != cliente.codigoIbge // which is told by itself
        || estaNoCadastro(cliente, cadastro))
        return {};
    return QStringLiteral("O endereço de %1\r\né %2, %3 nesta NFe, e %4 no cadastro, que é de hoje.\r\n\r\n"
                          "Confira o cadastro: o CTRC segue o que está lá.")
        .arg(cadastro.string("RAZAOSOCIAL"), cliente.logradouro, cliente.numero, cadastro.string("ENDERECO"));
}

QString porExtenso(const nfe::TLocal &lugar) // whole, to be noted
{
    return JuntaTextos({lugar.xNome, JuntaTextos({lugar.xLgr, lugar.nro, lugar.xCpl, lugar.xBairro}, ", "),
                        lugar.xMun + u'/' + lugar.UF}, "\r\n");
}

// Empty where the goods are where the party lives.
QString cidadeNomeada(const nfe::TLocal &lugar, const ClienteDaNota &cliente)
{
    const QString cidade = QString::number(lugar.cMun);
    return lugar.cMun == 0 || cidade == cliente.codigoIbge ? QString() : cidade;
}

// The company that takes the goods in for the recipient. Empty when he does so himself, or a person does.
QString quemRecebe(const TransporteDaNota &dela)
{
    constexpr int cnpj = 14;
    const QString &documento = dela.entrega.CNPJCPF;
    return documento.size() == cnpj && documento != dela.destinatario.documento ? documento : QString();
}

} // namespace

// Goods that were refused go back with the nota with which they came, and who had them carried pays for that, too.
// But two customers may also send each other goods.
TransporteDaNota TfrmCadCTRC::TransporteNoCTRC(const nfe::TNFe &nota)
{
    TransporteDaNota dela = transporteDa(nota);
    const QStringList daVolta{dela.destinatario.documento, dela.remetente.documento}, doCtrc = PartesEPagador();
    const bool volta = m_edicao.avisos.contains(deVolta);
    if (nota.Ide.tpNF == TdfeTipoNFe::tnEntrada || daVolta.contains(QString()) || daVolta[0] == daVolta[1]
        || doCtrc.first(2) != daVolta || (!volta && qrNotasCtrc.isEmpty() && doCtrc == m_edicao.daNota))
        return dela;
    if (!volta
        && !Message::confirm(QStringLiteral("Esta NFe é de %1 para %2, e o CTRC vai no sentido contrário.\r\n"
                                            "A mercadoria volta com ela para %1?")
                                 .arg(qrClienteDestino.string("RAZAOSOCIAL"), qrClienteOrigem.string("RAZAOSOCIAL")),
                             Message::Answer::No))
        return dela;
    m_edicao.avisos << deVolta;
    std::swap(dela.remetente, dela.destinatario), std::swap(dela.coleta, dela.entrega);
    dela.tomador = naOutraPonta(dela.tomador);
    return dela;
}

// The same where the nota was taken first, also before the bill was saved: its sender and its recipient have changed
// places.
void TfrmCadCTRC::MantemPagadorDaVolta()
{
    const QStringList agora = PartesEPagador();
    QStringList &antes = m_edicao.daNota.isEmpty() ? m_edicao.gravadas : m_edicao.daNota;
    if (antes.isEmpty() || agora[0] == agora[1] || agora != QStringList{antes[1], antes[0], antes[2]}) return;
    edtTomadorServico.setValue(naOutraPonta(agora[2]));
    antes = PartesEPagador();
    m_edicao.avisos << deVolta;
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
    if (const QString objecao = TfrmInformeChaveNfe::Objecao(digitos); !objecao.isEmpty())
        return Recusa({{}, objecao});
    if (!DMCTE().ImportarNFeXML(digitos))
        return Recusa({{}, "O arquivo desta chave não pôde ser lido como uma NF-e.\r\nNada foi importado."});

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
    // Whom a nota that was taken off has left as the recipient may be the sender of this one.
    if (troca && !mesmaParte(qrClienteDestino, dela.destinatario.documento)) edtCnpjDestino.Limpa();
    if (primeira) EsqueceRecebedorDaNota();
    if (troca || !qrClienteOrigem.hasRow())
        importaParte(edtCnpjOrigem, qrClienteOrigem, dela.remetente, ImpostoPeloRegime());
    if (troca || !qrClienteDestino.hasRow()) importaParte(edtCnpjDestino, qrClienteDestino, dela.destinatario, true);
    UsaTela(*notas, UsoDaTela::NovoSemTela, {}, [&](TFrModeloCadastro &) { notas->Preenche(nota); });
    SegueNotasFiscais();
    SegueNota(dela, troca);
    return true;
}

// One that is taken in the notas' own window, for a bill whose parties are typed.
bool TfrmCadCTRC::AceitaNota(const nfe::TNFe &nota)
{
    const TransporteDaNota dela = TransporteNoCTRC(nota);
    if (!ConfirmaNota(dela)) return false;
    AnotaNota(dela);
    SegueNota(dela, false);
    return true;
}

QStringList TfrmCadCTRC::PartesEPagador() const
{
    return {qrClienteOrigem.string("CNPJ"), qrClienteDestino.string("CNPJ"), TbPrincipal.string("TOMADOR_SERVICO")};
}

// Who is another one in this nota than in the bill.
QStringList TfrmCadCTRC::OutrosNaNota(const TransporteDaNota &dela, bool comTomador) const
{
    const QString tomador = TbPrincipal.string("TOMADOR_SERVICO");
    QStringList outros;
    if (!mesmaParte(qrClienteOrigem, dela.remetente.documento)) outros << "outro remetente";
    if (!mesmaParte(qrClienteDestino, dela.destinatario.documento)) outros << "outro destinatário";
    for (const auto &[cadastro, cliente, qual] : {std::tuple(&qrClienteOrigem, &dela.remetente, "remetente"),
                                                  {&qrClienteDestino, &dela.destinatario, "destinatário"}})
        if (outraFazenda(*cadastro, *cliente))
            outros << QStringLiteral("outra inscrição estadual do %1 (%2)").arg(qual, cliente->inscricao);
    if (comTomador && pagaUmaDasPontas(tomador) && !dela.tomador.isEmpty() && tomador != dela.tomador)
        outros << (dela.tomador == u"REMETENTE" ? "outro tomador (o remetente)" : "outro tomador (o destinatário)");
    return outros;
}

// The first nota brings the parties and the payer. What was typed before may be right all the same; what a nota brought
// that was taken off isn't.
Message::Answer TfrmCadCTRC::TrocaPelosDaNota(const TransporteDaNota &dela)
{
    if (PartesEPagador() == m_edicao.daNota) {
        if (pagaUmaDasPontas(m_edicao.daNota[2])) edtTomadorServico.setValue({}); // this one may leave him open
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
    const bool comTomador = pagaUmaDasPontas(doCtrc) && !m_edicao.avisos.contains(dela.tomador);
    QStringList outros = OutrosNaNota(dela, comTomador);
    if (m_edicao.recebedor && *m_edicao.recebedor != quemRecebe(dela)) outros << "outro recebedor";
    else if (qrNotasCtrc.hasRow()) {
        const auto outra = [this](const QString &local, const nfe::TLocal &lugar, const ClienteDaNota &cliente,
                                  const DataSet &cadastro) {
            const QString esta = cidadeNomeada(lugar, cliente);
            return mesmaParte(cadastro, cliente.documento) && esta != CidadeNaNota(local, cadastro)
                   && esta != TbPrincipal.string("COD_IBGE_CIDADE_" + local);
        };
        if (outra("COLETA", dela.coleta, dela.remetente, qrClienteOrigem)) outros << "outro lugar da coleta";
        if (outra("ENTREGA", dela.entrega, dela.destinatario, qrClienteDestino)) outros << "outro lugar da entrega";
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
    if (dela.remetente.documento == dela.destinatario.documento) m_edicao.enviaASi = dela.remetente.documento;
    m_edicao.notas[dela.chave] = std::make_shared<TransporteDaNota>(dela);
}

// What those of a stored bill say isn't stored with it.
void TfrmCadCTRC::ReleNotas()
{
    for (int linha = 0; linha < qrNotasCtrc.fetchedRows(); ++linha)
        if (const QString chave = qrNotasCtrc.valueAt(linha, "NOTA_CHAVE_NFE").toString();
            !chave.isEmpty() && QFile::exists(Arquivos::NFe(chave)) && DMCTE().ImportarNFeXML(chave))
            AnotaNota(transporteDa(DMCTE().NFe.NotasFiscais[0].NFe));
}

// Fuel is loaded at another company's base, and who buys to sell again has the goods sent to his own customer. Then the
// nota names the place, and the bill has that of its first one and not the party's. It goes with the party: what is
// sent back is fetched where it had been left.
QString TfrmCadCTRC::CidadeNaNota(const QString &local, const DataSet &cliente) const
{
    if (qrNotasCtrc.fetchedRows() == 0) return {};
    const auto dela = m_edicao.notas.value(qrNotasCtrc.valueAt(0, "NOTA_CHAVE_NFE").toString());
    if (!dela) return {};
    const QString ele = documentoNaNota(cliente);
    const bool remetente = ele == dela->remetente.documento, destinatario = ele == dela->destinatario.documento;
    if (remetente && !(destinatario && local == u"ENTREGA")) return cidadeNomeada(dela->coleta, dela->remetente);
    return destinatario ? cidadeNomeada(dela->entrega, dela->destinatario) : QString();
}

// Who has put the one that loads the goods, or takes them in, in the place of the seller or the buyer may still mean
// that he pays.
bool TfrmCadCTRC::ConfirmaPagadorDaNota()
{
    const QStringList antes = m_edicao.daNota, agora = PartesEPagador();
    const int ponta = agora[2] == u"REMETENTE" ? 0 : 1;
    if (antes.isEmpty() || antes[2] != agora[2] || !pagaUmaDasPontas(agora[2]) || antes[ponta].isEmpty()
        || antes[ponta] == agora[ponta] || m_edicao.avisos.contains(agora[ponta]))
        return true;
    const QVariant pagava = Dados->IB_Frelvano.value("select first 1 RAZAOSOCIAL from CLIENTE where CNPJ = :cnpj",
                                                     {{"cnpj", antes[ponta]}});
    const QString paga = (ponta == 0 ? qrClienteOrigem : qrClienteDestino).string("RAZAOSOCIAL");
    const auto comCnpj = [&](const QString &nome, const QString &documento) { // a chain's shops have one name
        return pagava.toString() == paga ? nome + " (" + FormataCpfCnpj(documento) + ')' : nome;
    };
    if (!edtTomadorServico.confirm("O frete era de " + comCnpj(pagava.toString(), antes[ponta])
                                   + ", que não está mais no CTRC.\r\nÉ " + comCnpj(paga, agora[ponta])
                                   + " quem o paga?"))
        return false;
    m_edicao.avisos << agora[ponta];
    return true;
}

// A chain has its shops' goods taken in by a distribution centre, which each of their notas names. Whoever has received
// before isn't asked about.
bool TfrmCadCTRC::TomaRecebedor(const nfe::TLocal &local)
{
    if (qrConsignatario.hasRow() || !edtCnpjConsignatario.isWritable()) return false;
    if (!Ctrc().HouveOutro("COD_CONSIGNATARIO = (select first 1 COD_CLIENTE from CLIENTE where CNPJ = :cnpj)",
                           {{"cnpj", local.CNPJCPF}})
        && !Message::confirm("Esta NFe manda entregar a mercadoria a\r\n" + porExtenso(local) + "\r\nCNPJ "
                             + FormataCpfCnpj(local.CNPJCPF) + "\r\n\r\nDeseja incluí-lo como recebedor do CTRC?"))
        return false;
    importaParte(edtCnpjConsignatario, qrConsignatario,
                 clienteDaNota(local.CNPJCPF, local.xNome, local.xNome, local.IE, local), ImpostoPeloRegime());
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
        !edtTomadorServico.isEmpty() && (!troca || !pagaUmaDasPontas(TbPrincipal.string("TOMADOR_SERVICO")));
    // The bill may have kept who loads the goods, or takes them in, for the seller or the buyer who pays.
    const bool noCtrc = dela.tomador == u"REMETENTE" ? mesmaParte(qrClienteOrigem, dela.remetente.documento)
                                                     : mesmaParte(qrClienteDestino, dela.destinatario.documento);
    if (!pagaOutro && noCtrc && !dela.tomador.isEmpty()) edtTomadorServico.setValue(dela.tomador);
    if (troca) m_edicao.daNota = PartesEPagador();
    CopiaDadosCTRCImpresso();
    const auto avisa = [this](const QString &qual, const QString &aviso) {
        if (aviso.isEmpty() || m_edicao.avisos.contains(qual)) return;
        m_edicao.avisos << qual;
        Message::information(aviso);
    };
    const auto avisaCidade = [&](const QString &local, const nfe::TLocal &naNota, const QString &aviso) {
        const QString ibge = QString::number(naNota.cMun);
        if (troca || ibge != TbPrincipal.string("COD_IBGE_CIDADE_" + local))
            avisa(local + ibge, aviso + "\r\n" + porExtenso(naNota) + "\r\n\r\nConfira a rota e a cidade da "
                                    + local.toLower() + '.');
    };
    for (const auto &[cliente, campo, cadastro] : {std::tuple(&dela.remetente, &edtCnpjOrigem, &qrClienteOrigem),
                                                   {&dela.destinatario, &edtCnpjDestino, &qrClienteDestino}}) {
        avisa(cliente->documento + cliente->inscricao, outraInscricao(*cliente, *cadastro));
        const QString endereco = cliente->documento + cliente->cep + cliente->numero,
                      mudou = outroLugar(*cliente, *cadastro);
        avisa(endereco, outroEndereco(*cliente, *cadastro));
        if (mudou.isEmpty() || m_edicao.avisos.contains(endereco)) continue;
        m_edicao.avisos << endereco;
        const QDate mudado = cadastro->date("ALTERACAO_END_TRANSPORTE");
        // He may have called. What stands there since he was registered is an earlier nota's.
        const bool corrigido = mudado > dela.emissao && mudado > cadastro->date("DATA_CAD");
        if (Message::confirm(mudou, corrigido ? Message::Answer::No : Message::Answer::Yes)
            && MudaEnderecoNFe(cadastro->value("COD_CLIENTE"), *cliente))
            campo->Rele();
    }
    // A place that the nota names is the bill's own.
    const auto daNota = [](const nfe::TLocal &lugar, const ClienteDaNota &cliente, const DataSet &cadastro) {
        return !cidadeNomeada(lugar, cliente).isEmpty() && mesmaParte(cadastro, cliente.documento);
    };
    if (!daNota(dela.coleta, dela.remetente, qrClienteOrigem)
        && emOutraCidade(dela.coleta, dela.remetente, qrClienteOrigem))
        avisaCidade("COLETA", dela.coleta, "A mercadoria desta NFe não sai da cidade do remetente, mas de");
    const bool outraCidade = emOutraCidade(dela.entrega, dela.destinatario, qrClienteDestino),
               outroEndereco = emOutroEndereco(dela.entrega, dela.destinatario, qrClienteDestino);
    const QString recebedor = quemRecebe(dela);
    const bool primeira = !m_edicao.recebedor;
    if (primeira) m_edicao.recebedor = recebedor;
    if (!outraCidade && !outroEndereco) return;
    if (!recebedor.isEmpty()
        && (qrConsignatario.string("CNPJ") == recebedor || (primeira && TomaRecebedor(dela.entrega))))
        return;
    if (outraCidade && !daNota(dela.entrega, dela.destinatario, qrClienteDestino))
        avisaCidade("ENTREGA", dela.entrega, "A mercadoria desta NFe não vai para a cidade do destinatário, mas para");
}

// The CT-e has the address of the recipient's register.
QString TfrmCadCTRC::EntregasDasNotas() const
{
    QStringList todas;
    for (int linha = 0; linha < qrNotasCtrc.fetchedRows(); ++linha) {
        const auto dela = m_edicao.notas.value(qrNotasCtrc.valueAt(linha, "NOTA_CHAVE_NFE").toString());
        if (dela && dela->destinatario.documento == documentoNaNota(qrClienteDestino)
            && dela->entrega.cMun == TbPrincipal.integer("COD_IBGE_CIDADE_ENTREGA")
            && emOutroEndereco(dela->entrega, dela->destinatario, qrClienteDestino))
            todas << porExtenso(dela->entrega).replace("\r\n", ", ");
    }
    todas.removeDuplicates();
    const bool comRecebedor = m_locaisPropostos.value("ENTREGA").parte == u"RECEBEDOR"; // the CT-e has his address
    return todas.isEmpty() || comRecebedor ? QString() : "ENTREGAR EM " + todas.join("; ");
}
