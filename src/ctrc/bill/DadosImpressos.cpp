#include "ctrc/bill/DadosImpressos.h"

#include "app/DataModulo.h"
#include "base/municipalities.h"
#include "base/rotinas.h"
#include "ctrc/bill/Complemento.h"
#include "ctrc/bill/Travas.h"

namespace {

constexpr int Brasil = 30; // in PAIS

constexpr struct
{
    const char *impresso, *cliente, *transportador;
} colunas[] = {{"NOME", "RAZAOSOCIAL", "RAZAO_SOCIAL"},
               {"CNPJ", "CNPJ", "CNPJ"},
               {"INSCR_ESTADUAL", "INSCRICAO", "INSCRICAO"},
               {"FONE", "TELEFONE1", "TELEFONE1"},
               {"ENDERECO", "ENDERECO_ENTREGA_LOGRADOURO", "ENDERECO_LOGRADOURO"},
               {"END_NUMERO", "ENDERECO_ENTREGA_NUMERO", "ENDERECO_NUMERO"},
               {"END_COMPLEMENTO", "ENDERECO_ENTREGA_COMPLEMENTO", "ENDERECO_COMPLEMENTO"},
               {"BAIRRO", "ENDERECO_ENTREGA_BAIRRO", "ENDERECO_BAIRRO"},
               {"MUNICIPIO", "ENDERECO_ENTREGA_CIDADE", "ENDERECO_CIDADE"},
               {"COD_MUNICIPIO", "ENDERECO_ENTREGA_CIDADE_IBGE", "ENDERECO_CIDADE_IBGE"},
               {"CEP", "ENDERECO_ENTREGA_CEP", "ENDERECO_CEP"},
               {"UF", "UF", "UF"}};

// Two columns of the redispatch are not called like those of the others.
QString coluna(const QString &parte, const QString &campo)
{
    if (parte == u"REDESPACHO" && campo == u"NOME") return QStringLiteral("REDESPACHO_EMPRESA");
    if (parte == u"REDESPACHO" && campo == u"INSCR_ESTADUAL") return QStringLiteral("REDESPACHO_INCRICAO_ESTADUAL");
    return parte + u'_' + campo;
}

void copiaCliente(QVariantMap &impressos, const QString &parte, const DataSet &cliente)
{
    const auto poe = [&](const char *campo, const QVariant &valor) { impressos[coluna(parte, campo)] = valor; };
    for (const auto &uma : colunas) poe(uma.impresso, cliente.value(uma.cliente));
    poe("COD_PAIS", cliente.value("ENDERECO_ENTREGA_PAIS"));
    poe("NOME_PAIS", cliente.hasRow() ? QVariant("BRASIL") : QVariant());
    if (cliente.string("TIPO_CADASTRO") != u"E") return;

    // What the CT-e expects of a party abroad.
    const QVariant pais = Dados->IB_Frelvano.value("select DESCRICAO from PAIS where COD_PAIS = :pais",
                                                   {{"pais", cliente.value("ENDERECO_ENTREGA_PAIS")}});
    if (!pais.isNull()) poe("NOME_PAIS", pais);
    poe("COD_MUNICIPIO", QString::number(Municipality::abroad));
    poe("MUNICIPIO", "EXTERIOR");
    poe("UF", "EX");
    poe("CNPJ", "00000000000000");
}

// A complement repeats what was authorised before it.
bool emitido(const DataSet &ctrc) { return !ctrc.isNull("DATA_IMPRESSAO") || Transmitido(ctrc) || EhComplemento(ctrc); }

void copiaRedespacho(QVariantMap &impressos, const Conhecimento &ctrc, bool impresso)
{
    const bool faturado = ctrc.FaturaRedespacho();
    const DataSet &transportador = ctrc.transportador;
    const QVariantMap chaves{
        {"COD_CLIENTE_REDESPACHO", faturado ? ctrc.clienteRedespacho.value("COD_CLIENTE") : QVariant()},
        {"COD_REDESPACHO", faturado ? QVariant() : transportador.value("COD_TRANSPORTADOR")},
        {"COD_FILIAL_REDESPACHO", faturado ? QVariant() : transportador.value("COD_FILIAL")}};
    const bool oMesmo = std::ranges::all_of(chaves.keys(), [&](const QString &chave) {
        return impressos.value(chave).toString() == chaves[chave].toString();
    });
    impressos.insert(chaves);
    if (impresso && oMesmo) return;
    impressos["REDESPACHO_TABELA"] = faturado ? ctrc.clienteRedespacho.value("COD_TABELA") : QVariant();
    if (faturado) return copiaCliente(impressos, "REDESPACHO", ctrc.clienteRedespacho);
    for (const auto &uma : colunas)
        impressos[coluna("REDESPACHO", uma.impresso)] = transportador.value(uma.transportador);
    impressos["REDESPACHO_COD_PAIS"] = transportador.hasRow() ? QVariant(Brasil) : QVariant();
    impressos["REDESPACHO_NOME_PAIS"] = transportador.hasRow() ? QVariant("BRASIL") : QVariant();
}

QString com(const QString &rotulo, const QString &texto) { return texto.isEmpty() ? texto : rotulo + texto; }

} // namespace

void CopiaPartes(QVariantMap &impressos, const Conhecimento &ctrc)
{
    const bool impresso = emitido(ctrc.linha);
    const std::pair<QString, const DataSet &> partes[] = {
        {"REMETENTE", ctrc.remetente}, {"DESTINATARIO", ctrc.destinatario}, {"CONSIGNATARIO", ctrc.recebedor}};
    for (const auto &[parte, cliente] : partes) {
        if (impresso && impressos.value("COD_" + parte).toString() == cliente.string("COD_CLIENTE")) continue;
        impressos["COD_" + parte] = cliente.value("COD_CLIENTE");
        if (!impresso || parte == u"CONSIGNATARIO") impressos[parte + "_TABELA"] = cliente.value("COD_TABELA");
        copiaCliente(impressos, parte, cliente);
    }
    copiaRedespacho(impressos, ctrc, impresso);
}

void CopiaCarga(QVariantMap &impressos, const DataSet &ctrc, const CargaDoFrete &carga,
                const MercadoriasFrete &mercadorias, const QString &especie)
{
    const int tipos = mercadorias.fetchedRows();
    impressos["NATUREZA_CARGA"] = tipos > 1    ? QVariant("DIVERSOS")
                                  : tipos == 1 ? mercadorias.valueAt(0, "Descricao")
                                               : QVariant();
    if (!emitido(ctrc) || ctrc.isModified("COD_ESPECIE_MERCADORIA")) impressos["ESPECIE"] = especie;
    impressos["QUANTIDADE"] = QVariant::fromValue(carga.volumes);
    impressos["PESO"] = QVariant::fromValue(carga.peso);
    impressos["VALOR_MERCADORIA"] = QVariant::fromValue(carga.valor);
}

QString NomeImpresso(const QVariantMap &impressos, const QString &parte)
{
    return impressos.value(coluna(parte, "NOME")).toString();
}

QString EnderecoImpresso(const QVariantMap &impressos, const QString &parte)
{
    const auto de = [&](const char *campo) { return impressos.value(coluna(parte, campo)).toString(); };
    return JuntaTextos({JuntaTextos({de("ENDERECO"), de("END_NUMERO"), de("END_COMPLEMENTO")}, ", "), de("BAIRRO"),
                        JuntaTextos({de("MUNICIPIO"), de("UF")}, "/"), de("UF") == u"EX" ? de("NOME_PAIS") : QString(),
                        de("CEP").isEmpty() ? QString() : FormataCep(de("CEP"))},
                       " · ");
}

QString CadastroImpresso(const QVariantMap &impressos, const QString &parte)
{
    const auto de = [&](const char *campo) { return impressos.value(coluna(parte, campo)).toString(); };
    return JuntaTextos({com("IE ", de("INSCR_ESTADUAL")),
                        de("FONE").isEmpty() ? QString() : FormataTelefone(de("FONE")),
                        com("Tabela de cálculo ", de("TABELA"))},
                       " · ");
}
