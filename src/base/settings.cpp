#include "base/settings.h"

#include "base/ansi.h"
#include "base/money.h"
#include "base/paths.h"
#include "base/secret.h"

#include <QFile>
#include <QHash>

#include <optional>
#include <stdexcept>

namespace {

// The whole file as a new installation gets it. %1 and %2 are access codes drawn for this installation alone.
constexpr auto newFile = R"(# Configuração desta instalação. Somente o dono deste arquivo deve poder lê-lo.
# Uma linha por valor: nome = valor. Linhas iniciadas por # são comentários.

# Conta com que o programa acessa o servidor de banco de dados (no banco local a senha fica vazia).
banco.usuario = SYSDBA
banco.senha =

# Códigos de acesso durante a manutenção: com o sistema aberto (oito dígitos) e ao iniciar (seis dígitos).
manutencao.codigo = %1
manutencao.codigo_inicio = %2

# Endereços na internet: portal, página do suporte remoto e o site impresso nos documentos.
portal.endereco =
portal.suporte_remoto =
site.endereco =

# Servidores da consulta de CNPJ, quando não forem os oficiais.
# consulta.receita = https://servicos.receita.fazenda.gov.br
# consulta.simples = https://www8.receita.fazenda.gov.br
# consulta.receitaws = https://www.receitaws.com.br
# consulta.cnpjja = https://api.cnpja.com.br

# Chave que sela os arquivos trocados entre as filiais: a mesma em todas, secreta, com 16 caracteres ou mais.
integracao.chave =

# Telefones do banco impressos nos boletos do Banrisul.
banrisul.sac =
banrisul.ouvidoria =

# Área dos protocolos de entrega de duplicatas: uma faixa de CEP e uma cidade (se vazia, a da filial).
protocolo.cep_inicio =
protocolo.cep_fim =
protocolo.cidade =

# Contato exibido em "Sobre", com as linhas separadas por ponto e vírgula.
contato.linhas =

# Caixa postal por onde saem os pedidos ao suporte técnico.
suporte.servidor =
suporte.usuario =
suporte.senha =

# Programas e pastas deste computador. Cada mapa liga um início de caminho a uma pasta montada:
# caminho.mapas = \\servidor\xml=/mnt/xml, Z:\=/mnt/z
programa.calculadora =
programa.suporte_remoto =
caminho.mapas =
servidor.logon =

# Filiais (CNPJ, separados por vírgula) em que só quem tem o direito vê as minutas já impressas.
minuta.filiais_somente_nao_impressas =

# Linha de telefones das etiquetas do recebimento de mercadorias.
etiqueta_recebimento.telefones =

# Pagadores (CNPJ) que, nestas rotas, não pagam pelo valor da nota a partir deste peso em kg.
limite_peso_nf.cnpjs =
limite_peso_nf.rotas =
limite_peso_nf.peso = 1000
)";

std::optional<QHash<QString, QString>> values;

QString fileName() { return Paths::programFolder() + QStringLiteral("Instalacao.conf"); }

const QHash<QString, QString> &read()
{
    if (values) return *values;
    values.emplace();
    QFile file(fileName());
    if (file.open(QIODevice::ReadOnly)) {
        for (const QString &line : Ansi::decodeUnlessUtf8(file.readAll()).split(u'\n')) {
            const qsizetype equals = line.indexOf(u'=');
            if (equals > 0 && !line.startsWith(u'#'))
                values->insert(line.left(equals).trimmed().toLower(), line.mid(equals + 1).trimmed());
        }
    }
    return *values;
}

} // namespace

QString Settings::text(const QString &name, const QString &standard)
{
    const QString value = read().value(name);
    return value.isEmpty() ? standard : value;
}

int Settings::number(const QString &name, int standard)
{
    const std::optional<Money> typed = Money::fromText(text(name)); // "1.500"
    return typed ? int(typed->whole()) : standard;
}

QStringList Settings::list(const QString &name)
{
    QStringList items;
    for (const QString &item : text(name).split(u',', Qt::SkipEmptyParts)) items << item.trimmed();
    return items;
}

void Settings::prepare()
{
    Secret::createPrivateFile(
        fileName(), QString::fromUtf8(newFile).arg(Secret::randomDigits(8), Secret::randomDigits(6)).toUtf8());
    reload();
    if (QFile file(fileName()); !file.open(QIODevice::ReadOnly))
        throw std::runtime_error(
            QStringLiteral("%1 não pôde ser lido: %2\nPeça o acesso a quem administra este computador.")
                .arg(fileName(), file.errorString())
                .toStdString());
    for (const QString &map : list(QStringLiteral("caminho.mapas")))
        if (map.indexOf(u'=') > 0) Paths::map(map.section(u'=', 0, 0).trimmed(), map.section(u'=', 1).trimmed());
}

void Settings::reload() { values.reset(); }
