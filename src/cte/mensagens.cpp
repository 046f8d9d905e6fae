#include "cte/mensagens.h"

#include "base/rotinas.h"
#include "cte/proc.h"
#include "dfe/auxiliar.h"

namespace cte {

bool TinutCTe::GerarXML()
{
    if (ano > 2000) ano -= 2000;
    const QString digitos = SoNumeros(CNPJ);
    IDInutilizacao = u"ID" + InteiroComZeros(cUF, 2) + digitos + InteiroComZeros(modelo, 2) + InteiroComZeros(serie, 3)
                     + InteiroComZeros(nCTIni, 9) + InteiroComZeros(nCTFin, 9);
    const auto conferir = [this](const char *id, const char *tag, const char *descricao, bool certo,
                                 const char *mensagem = "Conteúdo inválido") {
        if (!certo) Gerador.wAlerta(id, tag, descricao, mensagem);
    };

    Gerador.limpar();
    Gerador.Opcoes.QuebraLinha = u';';
    TGerador::Grupo pedido(Gerador, QString(u"inutCTe xmlns=\"" + espacoDeNomes + u"\" versao=\"" + Versao + u'"'));
    {
        TGerador::Grupo g(Gerador, QString(u"infInut Id=\"" + IDInutilizacao + u'"'));
        conferir("DP04", "ID", "", IDInutilizacao.size() >= 39, "ID de inutilização inválido");
        Gerador.wCampo(tcStr, "DP05", "tpAmb", 1, 1, 1, tpAmb, "Identificação do Ambiente");
        Gerador.wCampo(tcStr, "DP06", "xServ", 10, 10, 1, "INUTILIZAR", "Descrição do serviço");
        Gerador.wCampo(tcInt, "DP07", "cUF", 2, 2, 1, cUF, "Código da UF (Unidade da Federação)");
        conferir("DP07", "cUF", "Código da UF (Unidade da Federação)", CodigoUFValido(cUF));
        Gerador.wCampo(tcInt, "DP08", "ano", 2, 2, 1, ano, "Ano");
        Gerador.wCampo(tcStr, "DP09", "CNPJ", 14, 14, 1, digitos, "CNPJ(MF)");
        conferir("DP09", "CNPJ", "CNPJ(MF)", CNPJValido(digitos));
        Gerador.wCampo(tcInt, "DP10", "mod", 2, 2, 1, modelo, "Modelo");
        Gerador.wCampo(tcInt, "DP11", "serie", 1, 3, 1, serie, "Série do Documento Fiscal");
        Gerador.wCampo(tcInt, "DP12", "nCTIni", 1, 9, 1, nCTIni, "Número inicial");
        Gerador.wCampo(tcInt, "DP13", "nCTFin", 1, 9, 1, nCTFin, "Número final");
        conferir("DP13", "nCTFin", "Número final", nCTFin >= nCTIni, "O número final não pode ser menor que o inicial");
        Gerador.wCampo(tcStr, "CP14", "xJust", 15, 255, 1, xJust, "Justificativa");
    }
    if (!signature.URI.isEmpty()) signature.GerarXML(Gerador);
    return Gerador.ListaDeAlertas.isEmpty();
}

bool TRetInutCTe::LerXml()
{
    return tentar([this] {
        if (!Leitor.rExtrai(1, "inutCTe").isEmpty()) Id = Leitor.rAtributo("Id", "infInut");
        if (!lerCabecalho("retInutCTe") && !lerCabecalho("infInut")) return false;
        if (cStat == 102 || cStat == 682) { // voided now, or before
            Leitor.ler("ano", ano);
            Leitor.ler("CNPJ", CNPJ);
            Leitor.ler("mod", Modelo);
            Leitor.ler("serie", Serie);
            Leitor.ler("nCTIni", nCTIni);
            Leitor.ler("nCTFin", nCTFin);
            Leitor.ler("dhRecbto", dhRecbto);
            Leitor.ler("nProt", nProt);
        }
        if (!Leitor.rExtrai(1, "infInut").isEmpty()) Leitor.ler("xJust", xJust);
        return true;
    });
}

} // namespace cte
