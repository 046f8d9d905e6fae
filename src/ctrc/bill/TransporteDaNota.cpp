#include "ctrc/bill/TransporteDaNota.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "data/format.h"

#include <QRegularExpression>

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

// The carrier's own warehouse writes notas for what it keeps, and those whose goods these are pay.
bool ehDaTransportadora(const QString &documento)
{
    constexpr int empresa = 8; // what follows tells its branches apart
    return documento.left(empresa) == Dados->qrFilial.string("CNPJ").left(empresa);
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
    QStringList numeros = partes(naNota.numero + u' ' + (naNota.ehPessoa() ? naNota.complemento : QString()));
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

// A person, and no farmer.
bool ehConsumidor(const ClienteDaNota &cliente, const DataSet &cadastro)
{
    return cliente.ehPessoa() && cadastro.string("CNPJ") == cliente.documento
           && NumeroDaInscricao(cliente.inscricao) == 0 && NumeroDaInscricao(cadastro.string("INSCRICAO")) == 0;
}

} // namespace

qint64 NumeroDaInscricao(const QString &inscricao) { return SoNumeros(inscricao).toLongLong(); }

QString DocumentoNaNota(const DataSet &cadastro)
{
    return cadastro.string("TIPO_CADASTRO") == u"E" ? QString() : cadastro.string("CNPJ");
}

bool PagaUmaDasPontas(const QString &tomador) { return tomador == u"REMETENTE" || tomador == u"DESTINARIO"; }

QString NaOutraPonta(const QString &tomador)
{
    return !PagaUmaDasPontas(tomador) ? tomador : tomador == u"REMETENTE" ? "DESTINARIO" : "REMETENTE";
}

ClienteDaNota ClienteDoLocal(const nfe::TLocal &lugar)
{
    return clienteDaNota(lugar.CNPJCPF, lugar.xNome, lugar.xNome, lugar.IE, lugar);
}

QString PorExtenso(const nfe::TLocal &lugar)
{
    return JuntaTextos({lugar.xNome, JuntaTextos({lugar.xLgr, lugar.nro, lugar.xCpl, lugar.xBairro}, ", "),
                        lugar.xMun + u'/' + lugar.UF}, "\r\n");
}

// ---- One end --------------------------------------------------------------------------------------------------------

QString PontaDaNota::cidadeNomeada() const
{
    const QString cidade = QString::number(lugar.cMun);
    return lugar.cMun == 0 || cidade == cliente.codigoIbge ? QString() : cidade;
}

// The bill's places follow from its parties' registers and its route. But a person has moved since, a farmer has
// several farms, and exports go to a port. Who is billed at his office has it in his register, and on his notas.
bool PontaDaNota::emOutraCidade(const DataSet &cadastro) const
{
    const QString cidade = QString::number(lugar.cMun);
    const auto dele = [&](const char *coluna) {
        return cadastro.hasRow() ? cadastro.string(coluna) : cliente.codigoIbge;
    };
    const QString transporte = dele("ENDERECO_ENTREGA_CIDADE_IBGE");
    const bool escritorio = cidade == cliente.codigoIbge && cidade == dele("ENDERECO_COBRANCA_CIDADE_IBGE");
    return lugar.cMun != 0 && !transporte.isEmpty() && cidade != transporte && !escritorio;
}

// A building site, or a shop of his. And a farmer has a registration for each farm, and none for his house.
bool PontaDaNota::emOutroEndereco(const DataSet &cadastro) const
{
    const bool daInscricao = NumeroDaInscricao(cliente.inscricao) == NumeroDaInscricao(cadastro.string("INSCRICAO"));
    return lugar.cMun != 0
           && (lugar.xLgr != cliente.logradouro || lugar.nro != cliente.numero || (cliente.ehPessoa() && !daInscricao))
           && !mesmoEndereco(clienteDaNota(cliente.documento, {}, {}, {}, lugar), cadastro, "ENDERECO_ENTREGA_");
}

// Who has moved, taken up a trade or given it up has another registration since, and a farmer has one for each farm.
QString PontaDaNota::outraInscricao(const DataSet &cadastro) const
{
    const QString cadastrada = cadastro.string("INSCRICAO");
    if (cliente.inscricao.isEmpty() || cadastro.string("CNPJ") != cliente.documento
        || NumeroDaInscricao(cliente.inscricao) == NumeroDaInscricao(cadastrada))
        return {};
    return QStringLiteral("A inscrição estadual de %1\r\né %2 nesta NFe, e %3 no cadastro.\r\n\r\n"
                          "Confira o cadastro: o CTRC e o seu imposto seguem o que está lá.")
        .arg(cadastro.string("RAZAOSOCIAL"), cliente.inscricao,
             cadastrada.trimmed().isEmpty() ? QStringLiteral("vazia") : cadastrada);
}

// People move, and have things sent to where they work. What the register has of them is an older nota's.
QString PontaDaNota::mudouSe(const DataSet &cadastro) const
{
    if (!ehConsumidor(cliente, cadastro) || estaNoCadastro(cliente, cadastro)) return {};
    const QString desde = cadastro.text("ALTERACAO_END_TRANSPORTE");
    return QStringLiteral("O endereço de %1 nesta NFe é\r\n%2\r\n\r\ne no cadastro%3 é\r\n%4\r\n\r\n"
                          "Deseja passar o cadastro, e com ele o CTRC, para o da NFe?")
        .arg(cadastro.string("RAZAOSOCIAL"),
             JuntaTextos({cliente.logradouro, cliente.numero, cliente.complemento, cliente.cidade}, ", "),
             desde.isEmpty() ? desde : ", desde " + desde + u',',
             JuntaTextos({cadastro.string("ENDERECO"), cadastro.string("ENDERECO_ENTREGA_CIDADE")}, ", "));
}

// Only for a customer registered today, by a nota that may have been the wrong one. An older register knows better.
QString PontaDaNota::outroEndereco(const DataSet &cadastro) const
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

// ---- Both -----------------------------------------------------------------------------------------------------------

// An entry nota is written by who gets the goods: bought from a farmer, or returned.
TransporteDaNota TransporteDaNota::de(const nfe::TNFe &nota)
{
    using enum nfe::TModalidadeFrete;
    const nfe::TEmit &emitente = nota.Emit;
    const nfe::TDest &dest = nota.Dest;
    TransporteDaNota dela{
        .chave = nota.infNFe.ID,
        .origem = {clienteDaNota(emitente.CNPJCPF, emitente.xNome, emitente.xFant, emitente.IE, emitente.enderEmit),
                   {emitente.enderEmit, {}, {}, {}}},
        .destino = {clienteDaNota(dest.CNPJCPF, dest.xNome, dest.xNome, inscricao(dest), dest.EnderDest),
                    {dest.EnderDest, {}, {}, {}}},
        .emissao = nota.Ide.dEmi.date()};
    const bool entrada = nota.Ide.tpNF == TdfeTipoNFe::tnEntrada;
    if (entrada) std::swap(dela.origem, dela.destino);
    if (nota.Retirada.cMun != 0) dela.origem.lugar = nota.Retirada;
    const bool noDeposito =
        ehDaTransportadora(nota.Entrega.CNPJCPF) && !ehDaTransportadora(dela.destino.cliente.documento);
    if (nota.Entrega.cMun != 0) (noDeposito ? dela.deposito : dela.destino.lugar) = nota.Entrega;
    if (entrada) return dela; // by "frete por conta do remetente" one issuer means himself, the next one the farmer
    if (nota.Transp.modFrete == mfContaEmitente && !ehDaTransportadora(dela.origem.cliente.documento))
        dela.tomador = "REMETENTE";
    if (nota.Transp.modFrete == mfContaDestinatario && !ehDaTransportadora(dela.destino.cliente.documento))
        dela.tomador = "DESTINARIO";
    return dela;
}

void TransporteDaNota::volta()
{
    std::swap(origem, destino);
    tomador = NaOutraPonta(tomador);
    deposito = {};
}

QString TransporteDaNota::quemRecebe() const
{
    constexpr int cnpj = 14;
    const QString &documento = ondeRecebe().CNPJCPF;
    return documento.size() == cnpj && documento != destino.cliente.documento ? documento : QString();
}

bool TransporteDaNota::entregaA(const DataSet &parte) const
{
    return !quemRecebe().isEmpty() && quemRecebe() == DocumentoNaNota(parte);
}

PontaDaNota TransporteDaNota::recebedor() const
{
    return quemRecebe().isEmpty() ? PontaDaNota() : PontaDaNota{ClienteDoLocal(ondeRecebe()), ondeRecebe()};
}

QString TransporteDaNota::cidadeNomeada(const DataSet &parte, bool naEntrega) const
{
    if (naEntrega && entregaA(parte))
        return recebedor().emOutraCidade(parte) ? QString::number(ondeRecebe().cMun) : QString();
    const bool manda = origem.eh(parte), recebe = destino.eh(parte);
    if (manda && recebe && origem.lugar.cMun == destino.lugar.cMun
        && (origem.emOutroEndereco(parte) || destino.emOutroEndereco(parte)))
        return QString::number(destino.lugar.cMun); // a clinic of his in the town of his warehouse
    if (manda && !(recebe && naEntrega)) return origem.cidadeNomeada();
    return recebe ? destino.cidadeNomeada() : QString();
}
