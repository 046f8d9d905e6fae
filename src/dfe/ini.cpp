#include "dfe/ini.h"

Ini::Ini(QStringView texto)
{
    for (QStringView linha : texto.split(u'\n')) {
        linha = linha.trimmed();
        if (linha.startsWith(u'[') && linha.endsWith(u']')) {
            acrescentar(linha.sliced(1, linha.size() - 2).trimmed().toString());
            continue;
        }
        const qsizetype igual = linha.indexOf(u'=');
        if (igual > 0 && !linha.startsWith(u';') && !m_secoes.empty())
            m_secoes.back().chaves.emplace_back(linha.first(igual).trimmed().toString(),
                                                linha.sliced(igual + 1).trimmed().toString());
    }
}

QString Ini::texto() const
{
    QString texto;
    for (const Secao &secao : m_secoes) {
        texto += u'[' + secao.nome + u"]\r\n";
        for (const auto &[chave, valor] : secao.chaves) texto += chave + u'=' + valor + u"\r\n";
    }
    return texto;
}

const Ini::Chaves *Ini::secao(const QString &nome) const
{
    const auto posicao = m_posicoes.find(nome.toLower());
    return posicao == m_posicoes.end() ? nullptr : &m_secoes[*posicao].chaves;
}

// Of two sections of one name the first counts.
Ini::Chaves &Ini::acrescentar(const QString &nome)
{
    if (!secao(nome)) m_posicoes.insert(nome.toLower(), m_secoes.size());
    return m_secoes.emplace_back(Secao{nome, {}}).chaves;
}

std::optional<QString> Ini::valor(const QString &nomeSecao, const QString &chave) const
{
    if (const Chaves *chaves = secao(nomeSecao))
        for (const auto &[nome, valor] : *chaves)
            if (nome.compare(chave, Qt::CaseInsensitive) == 0) return valor;
    return {};
}

void Ini::definir(const QString &nomeSecao, const QString &chave, const QString &valor)
{
    auto *chaves = const_cast<Chaves *>(secao(nomeSecao));
    if (!chaves) chaves = &acrescentar(nomeSecao);
    for (auto &[nome, antigo] : *chaves) {
        if (nome.compare(chave, Qt::CaseInsensitive) != 0) continue;
        antigo = valor;
        return;
    }
    chaves->emplace_back(chave, valor);
}
