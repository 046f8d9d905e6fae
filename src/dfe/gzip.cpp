#include "dfe/gzip.h"

#include "dfe/excecao.h"

#include <zlib.h>

namespace {

constexpr int comCabecalhoGzip = 16 + MAX_WBITS;
constexpr qsizetype maiorDocumento = 16 << 20; // the authorities take none over 1 MB

void alimentar(z_stream &fluxo, const QByteArray &bytes)
{
    fluxo.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(bytes.constData()));
    fluxo.avail_in = uInt(bytes.size());
}

} // namespace

QByteArray Compactar(const QByteArray &texto)
{
    z_stream fluxo{};
    deflateInit2(&fluxo, Z_DEFAULT_COMPRESSION, Z_DEFLATED, comCabecalhoGzip, 8, Z_DEFAULT_STRATEGY);
    alimentar(fluxo, texto);
    QByteArray gzip(qsizetype(deflateBound(&fluxo, uLong(texto.size()))), Qt::Uninitialized);
    fluxo.next_out = reinterpret_cast<Bytef *>(gzip.data());
    fluxo.avail_out = uInt(gzip.size());
    deflate(&fluxo, Z_FINISH);
    gzip.truncate(qsizetype(fluxo.total_out));
    deflateEnd(&fluxo);
    return gzip;
}

QByteArray Descompactar(const QByteArray &gzip)
{
    z_stream fluxo{};
    inflateInit2(&fluxo, comCabecalhoGzip);
    alimentar(fluxo, gzip);
    QByteArray texto;
    int estado = Z_OK;
    while (estado == Z_OK && texto.size() < maiorDocumento) {
        char parte[32768];
        fluxo.next_out = reinterpret_cast<Bytef *>(parte);
        fluxo.avail_out = sizeof parte;
        estado = inflate(&fluxo, Z_NO_FLUSH);
        texto.append(parte, qsizetype(sizeof parte - fluxo.avail_out));
    }
    inflateEnd(&fluxo);
    if (estado != Z_STREAM_END) throw EBrDFeException(QStringLiteral("Documento compactado inválido"));
    return texto;
}
