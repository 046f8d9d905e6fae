#include "fiscal/arquivos/Leiaute.h"

#include "base/paths.h"
#include "base/rotinas.h"

QString texto(const QVariant &valor, int largura) { return AjustaTexto(valor.toString(), largura, true); }
QString zerosAntes(const QVariant &valor, int largura) { return AjustaTexto(valor.toString(), largura, false, u'0'); }

QString anoMesDia(const QVariant &valor, int largura)
{
    const QDate dia = valor.toDate();
    QString algarismos = QString::number(dia.year() * 10000 + dia.month() * 100 + dia.day()).rightJustified(8, u'0');
    return largura == 10 ? algarismos.insert(6, u'/').insert(4, u'/') : algarismos;
}

ArquivoFixo::ArquivoFixo(const QString &nome) : m_arquivo(Paths::real(nome))
{
    if (!m_arquivo.open(QIODevice::WriteOnly)) throw NaoCriado((nome + ": " + m_arquivo.errorString()).toStdString());
}

void ArquivoFixo::escreve(const LinhaFixa &leiaute, const Linhas &linha)
{
    m_linha.resize(0);
    for (const Campo &campo : leiaute.campos) {
        if (!campo.forma) {
            m_linha.append(campo.fonte);
            m_linha.append(campo.inicio + campo.largura - 1 - m_linha.size(), ' ');
            continue;
        }
        const QString conteudo = campo.forma(linha[campo.fonte], campo.largura);
        if (conteudo.size() != campo.largura)
            throw std::runtime_error(
                QStringLiteral("O valor %1 (%2) do documento Nº %3 não cabe nas %4 posições que tem no registro %5.\r\n"
                               "Corrija o documento e gere o arquivo de novo.")
                    .arg(linha.valor(campo.fonte).toText(), campo.fonte, linha.texto("NUMERO"),
                         QString::number(campo.largura), leiaute.nome)
                    .toStdString());
        m_linha.append(conteudo.toLatin1());
    }
    m_linha.append("\r\n");
    if (m_arquivo.write(m_linha) != m_linha.size()) throw std::runtime_error(m_arquivo.errorString().toStdString());
}

void ArquivoFixo::conclui()
{
    if (!m_arquivo.commit()) throw std::runtime_error(m_arquivo.errorString().toStdString());
}
