#include "app/inicio/Manutencao.h"

#include "base/settings.h"

namespace {

QString countdown(int seconds) { return QStringLiteral("Esta tela será fechada em %1 segundos").arg(seconds); }

bool isCode(const QString &typed, const char *setting)
{
    const QString code = Settings::text(QLatin1String(setting));
    return !code.isEmpty() && typed == code;
}

} // namespace

TfrmManutencao::TfrmManutencao(const QStringList &linhas)
{
    Titulo("Sistema em manutenção");
    lblTexto.large().says(linhas.join(u'\n')).setAlignment(Qt::AlignCenter);
    lblTempo.says(countdown(m_segundos)).setAlignment(Qt::AlignCenter);
    Conteudo.row(lblTexto).row(lblTempo);
    FormCreate();
    setWindowTitle("Em manutenção");
    startTimer(1000);
}

void TfrmManutencao::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int enter = 13, escape = 27;
    if (!acabaDeAbrir()) TfrmTelaComum::FormKeyDown(key, shift);
    else if (key == enter || key == escape) key = 0;
}

void TfrmManutencao::FormKeyPress(QChar &key)
{
    TfrmTelaComum::FormKeyPress(key);
    if (!key.isNull()) senha += key;
    if (acabaDeAbrir()) key = {};
}

void TfrmManutencao::timerEvent(QTimerEvent *)
{
    lblTempo.says(countdown(--m_segundos));
    if (m_segundos < 0) reject();
}

bool TfrmManutencao::PedeCodigo(const QStringList &linhas)
{
    TfrmManutencao notice(linhas);
    notice.exec();
    return isCode(notice.senha, "manutencao.codigo");
}

bool TfrmManutencao::PedeCodigoAoIniciar()
{
    TfrmManutencao notice;
    notice.exec();
    return isCode(notice.senha, "manutencao.codigo") || isCode(notice.senha, "manutencao.codigo_inicio");
}
