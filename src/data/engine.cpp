#include "data/engine.h"

#include "base/ansi.h"
#include "base/wholefile.h"
#include "firebird_conf.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <clocale>
#include <dlfcn.h>
#include <fcntl.h>
#include <langinfo.h>
#include <linux/magic.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace {

void keepFile(const QString &path, const QByteArray &content)
{
    QFile present(path);
    if (present.open(QIODevice::ReadOnly) && present.readAll() == content) return;
    WholeFile file(path); // renamed into place: another copy of the program may be starting
    if (file.open(QIODevice::WriteOnly)) file.write(content);
    if (!file.commit()) qWarning("Cannot write %s: %s", qPrintable(path), qPrintable(file.errorString()));
}

// Where the engine is installed: beside the client library, which may be a newer one.
QString installation()
{
    Dl_info library;
    if (!dladdr(reinterpret_cast<void *>(&Firebird::fb_get_master_interface), &library)) return {};
    return QFileInfo(QFile::decodeName(library.dli_fname)).path() + QStringLiteral("/firebird/3.0");
}

QString distrusted; // the folder of the locks, when somebody else could read or change it

// Where the copies of the program find one another's locks: one folder for all who may open the files. The library's
// own, /tmp/firebird, is closed to them once a Firebird server is installed.
void shareLocks(const QString &database)
{
    struct stat file{};
    file.st_uid = getuid();
    file.st_gid = getgid();
    const QByteArray path = QFile::encodeName(database);
    // Who may not open the files must not make the folder of those who may.
    if (access(path.constData(), R_OK | W_OK) == 0) stat(path.constData(), &file);
    const QByteArray folder = "/tmp/frelvano-" + QByteArray::number(file.st_uid);
    if (mkdir(folder.constData(), 0770) == 0 && chown(folder.constData(), uid_t(-1), file.st_gid) == 0)
        chmod(folder.constData(), 02770); // what is made in it belongs to the same group
    qputenv("FIREBIRD_LOCK", folder);

    struct stat made{};
    const bool isFolder = lstat(folder.constData(), &made) == 0 && S_ISDIR(made.st_mode);
    const bool byColleague = made.st_gid == file.st_gid && (file.st_mode & S_IWGRP);
    const bool ours = made.st_uid == 0 || made.st_uid == getuid() || made.st_uid == file.st_uid || byColleague;
    if (!isFolder || !ours || (made.st_mode & S_IRWXO)) distrusted = QString::fromLatin1(folder);
    // What lies in /tmp for ten days is tidied away, also under a program that is still open; a locked folder is not.
    else flock(open(folder.constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC), LOCK_SH);
}

bool hasRoomForLocks()
{
    struct statvfs disk{};
    const bool isMeasured = statvfs("/tmp", &disk) == 0 && disk.f_blocks > 0; // memory without a limit has no size
    return !isMeasured || disk.f_bavail * disk.f_frsize > 8 << 20;
}

QString lockFolder() { return qEnvironmentVariable("FIREBIRD_LOCK", "/tmp/firebird"); }

// A number for the folder of the locks itself: under one name each sandbox has a folder of its own.
off_t lockFolderNumber()
{
    struct stat folder{};
    stat(QFile::encodeName(lockFolder()).constData(), &folder);
    return 1 + off_t(qHashMulti(0, folder.st_dev, folder.st_ino) >> 2);
}

// Each copy locks the one byte that has its number, far beyond the end of the file. The engine's own lock on the file
// is of another kind and doesn't meet these.
bool lockAmongEquals(int file)
{
    static const off_t mine = lockFolderNumber();
    const auto isFree = [&](off_t start, off_t length) {
        struct flock range{.l_type = F_WRLCK, .l_whence = SEEK_SET, .l_start = start, .l_len = length, .l_pid = 0};
        return fcntl(file, F_OFD_GETLK, &range) != 0 || range.l_type == F_UNLCK;
    };
    struct flock own{.l_type = F_RDLCK, .l_whence = SEEK_SET, .l_start = mine, .l_len = 1, .l_pid = 0};
    fcntl(file, F_OFD_SETLK, &own);
    return isFree(0, mine) && isFree(mine + 1, 0);
}

bool isOnAnotherComputer(int file)
{
    struct statfs system{};
    fstatfs(file, &system);
    const auto type = unsigned(system.f_type);
    return type == NFS_SUPER_MAGIC || type == SMB_SUPER_MAGIC || type == CIFS_SUPER_MAGIC || type == SMB2_SUPER_MAGIC;
}

// Empty when it may be opened. Of a file that can't be opened the engine tells best.
QString objection(int file)
{
    if (!hasRoomForLocks())
        return QStringLiteral("Não há espaço no disco (pasta /tmp). Libere espaço e tente novamente.");
    if (!distrusted.isEmpty())
        return QStringLiteral("A pasta %1 pertence a outro usuário ou está aberta a todos.\n"
                              "Peça ao administrador deste computador que a exclua.")
            .arg(distrusted);
    if (file < 0) return {};
    if (isOnAnotherComputer(file))
        return QStringLiteral("Um banco de dados em pasta de rede só pode ser usado por meio de um servidor.\n"
                              "Escolha a conexão remota.");
    if (!lockAmongEquals(file))
        return QStringLiteral("O banco de dados está aberto por uma cópia do sistema que não enxerga esta.\n"
                              "Feche-a, ou use um servidor de banco de dados.");
    return {};
}

// The library opens no file whose path the locale's alphabet lacks: where the session names none, or one that isn't
// installed, that of "João" or of "Área de Trabalho". Qt's own paths are UTF-8 everywhere.
void readPathsAsUtf8()
{
    if (qstrcmp(nl_langinfo(CODESET), "UTF-8") != 0) setlocale(LC_CTYPE, "C.UTF-8");
}

// The engine reads its configuration from the folder in FIREBIRD. The character sets are looked for there, too, and by
// a newer client library the engine itself; only real files are taken, no links.
void prepareEngine(const QString &database)
{
    if (qEnvironmentVariableIsSet("FIREBIRD")) return; // somebody wants it otherwise
    shareLocks(database);
    QString folder =
        QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + QStringLiteral("/frelvano/firebird");
    if (!QDir().mkpath(folder) || !QFileInfo(folder).isWritable()) {
        static const QTemporaryDir own; // for this run alone, and nobody else can put a module there
        folder = own.path();
    }
    keepFile(folder + QStringLiteral("/firebird.conf"), firebirdConf);
    for (const auto &[part, module] : {std::pair{"/intl", "/libfbintl.so"}, {"/plugins", "/libEngine12.so"}}) {
        QDir().mkpath(folder + part);
        if (QFile file(installation() + part + module); file.open(QIODevice::ReadOnly))
            keepFile(folder + part + module, file.readAll());
    }
    qputenv("FIREBIRD", QFile::encodeName(folder));
}

// What the server says: the first code that tells more than "error", the names beside it, and the codes that follow.
struct Complaint
{
    explicit Complaint(const ISC_STATUS *vector)
    {
        for (const ISC_STATUS *item = vector; *item != isc_arg_end; item += *item == isc_arg_cstring ? 3 : 2) {
            const bool isCode = item[0] == isc_arg_gds;
            if (item[0] == isc_arg_string && !details.isEmpty()
                && (details.last() == isc_idx_key_value || details.last() == isc_random))
                key = Ansi::decode(reinterpret_cast<const char *>(item[1]));
            if (isCode && code != 0) details << item[1];
            else if (isCode && item[1] != isc_dsql_error && item[1] != isc_sqlerr && item[1] != isc_arith_except)
                code = int(item[1]);
            else if (item[0] == isc_arg_string && code != 0 && details.isEmpty())
                names << Ansi::decode(reinterpret_cast<const char *>(item[1]));
        }
    }
    QString constraint() const
    {
        const bool namesKey =
            code == DatabaseError::UniqueKey || code == DatabaseError::UniqueIndex || code == DatabaseError::ForeignKey;
        return namesKey ? names.value(0) : QString();
    }
    bool isOfDamage() const // a file that ends too early is an I/O error like a disk that can't be read
    {
        return code == isc_db_corrupt || code == isc_bad_db_format || code == isc_bug_check || code == isc_badpage
               || code == isc_decrypt_error || (code == isc_io_error && !details.contains(isc_io_create_err));
    }
    bool isUnknownCode() const { return details.contains(isc_foreign_key_target_doesnt_exist); }
    QString column() const // an empty one comes as "TABLE"."COLUMN"
    {
        if (isUnknownCode()) return key.section(u'"', 1, 1);
        return code == isc_not_valid && names.value(1) == u"*** null ***" ? names[0].section(u'"', -2, -2) : QString();
    }

    int code = 0;
    QStringList names;
    QList<ISC_STATUS> details;
    QString key; // the refused one: "CODIGO" = 7. Of a query, the name that is unknown
};

// The server speaks English. What a clerk may meet is told in his language; a text that ends in an empty line is
// followed by the server's own, for whoever looks after it.
QString plainWords(const Complaint &complaint)
{
    const int code = complaint.code;
    if (DatabaseError(code, {}).isConnectionLost()) return Engine::noConnection() + QStringLiteral("\n\n");
    if (code == DatabaseError::LockConflict || code == DatabaseError::UpdateConflict)
        return QStringLiteral("Outro usuário está alterando este registro. Tente novamente em instantes.");
    if (code == isc_login)
        return QStringLiteral("O servidor não aceitou a conta do programa no banco de dados.\n"
                              "Confira banco.usuario e banco.senha em Instalacao.conf.\n\n");
    if (complaint.details.contains(isc_io_open_err))
        return QStringLiteral("Um arquivo do banco de dados não pôde ser aberto.\n"
                              "Confira o caminho, e se o usuário deste computador tem acesso a ele.\n\n");
    if (code == isc_no_priv)
        return QStringLiteral("Sem permissão para gravar no banco de dados.\n"
                              "Peça o acesso a quem administra o computador em que ele está.\n\n");
    if (complaint.details.contains(isc_io_write_err))
        return QStringLiteral("O banco de dados não pôde ser gravado. Verifique o espaço em disco.\n\n");
    if (complaint.details.contains(isc_already_opened))
        return QStringLiteral("O banco de dados está aberto por um servidor, ou por uma cópia do sistema sem ele.\n"
                              "Todas têm de usar a mesma conexão, local ou remota: confira-a.\n\n");
    if (complaint.isOfDamage())
        return QStringLiteral("O arquivo do banco de dados parece danificado ou incompleto.\n" // or its disk was away
                              "Feche o sistema em todos os computadores e abra-o de novo. Se esta mensagem voltar, "
                              "guarde esse arquivo e restaure a última cópia de segurança.\n\n");
    if (code == isc_dsql_field_err || code == isc_dsql_relation_err) // a report that a user has made long ago
        return QStringLiteral("O banco de dados não tem %1, que a consulta pede.\n\n").arg(complaint.key);
    if (complaint.details.contains(isc_foreign_key_references_present))
        return QStringLiteral("Outros registros dependem deste (%1): ele não pode ser excluído nem mudar de código.")
            .arg(complaint.names.value(1));
    if (complaint.isUnknownCode())
        return QStringLiteral("O código no campo %1 não está cadastrado: %2\n"
                              "Outro usuário pode tê-lo excluído ou mudado.")
            .arg(complaint.column(), complaint.key.section(QStringLiteral(" = "), 1).chopped(1));
    if (DatabaseError(code, {}).isDuplicateKey())
        return QStringLiteral("Já existe outro registro com estes dados: %1").arg(complaint.key);
    if (const QString column = complaint.column(); !column.isEmpty())
        return QStringLiteral("O campo %1 não pode ficar vazio.").arg(column);
    return {};
}

DatabaseError errorOf(const ISC_STATUS *vector, Firebird::IStatus *status)
{
    const Complaint complaint(vector);
    char text[4096];
    Engine::master()->getUtilInterface()->formatStatus(text, sizeof text, status);
    QString words = plainWords(complaint);
    if (words.isEmpty() || words.endsWith(u'\n')) words += Ansi::decodeUnlessUtf8(text); // it may quote the system
    return DatabaseError(complaint.code, words, complaint.constraint()).inColumn(complaint.column());
}

} // namespace

QString Engine::noConnection()
{
    return QStringLiteral("Sem conexão com o banco de dados.\n"
                          "Confira se o servidor e a rede estão ligados, e tente novamente.");
}

Firebird::IMaster *Engine::master(const QString &database)
{
    static Firebird::IMaster *const master = [&] {
        readPathsAsUtf8();
        prepareEngine(database);
        return Firebird::fb_get_master_interface();
    }();
    return master;
}

Engine::Claim::Claim(const QString &database)
    : m_path(QFile::encodeName(database)), m_file(open(m_path.constData(), O_RDONLY | O_CLOEXEC))
{
    const QString reason = objection(m_file);
    if (reason.isEmpty()) return;
    if (m_file >= 0) close(m_file);
    throw DatabaseError(0, reason);
}

// By the engine's own descriptors: closing another one of the same file could end its locks.
void Engine::Claim::keepRoomForLocks() const
{
    const QString folder = lockFolder() + u'/';
    const QDir descriptors(QStringLiteral("/proc/self/fd"));
    for (const QString &number : descriptors.entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot)) {
        struct stat file{};
        if (QFile::symLinkTarget(descriptors.filePath(number)).startsWith(folder) && fstat(number.toInt(), &file) == 0)
            fallocate(number.toInt(), 0, 0, file.st_size);
    }
}

void Engine::Claim::expectSameFile() const
{
    struct stat ours{}, there{};
    if (fstat(m_file, &ours) != 0 || stat(m_path.constData(), &there) != 0) return; // a folder that was only renamed
    if (ours.st_dev == there.st_dev && ours.st_ino == there.st_ino) return;
    throw DatabaseError(0, QStringLiteral("O arquivo do banco de dados foi trocado por outro com o sistema aberto, e "
                                          "aqui nada mais é salvo.\n\n"
                                          "Anote o que precisar, feche o sistema e abra-o de novo."));
}

Engine::Claim::~Claim()
{
    if (m_file >= 0) close(m_file);
}

Engine::KeptSignals::KeptSignals()
{
    sigaction(SIGINT, nullptr, &m_interrupt);
    sigaction(SIGTERM, nullptr, &m_terminate);
}

Engine::KeptSignals::~KeptSignals()
{
    sigaction(SIGINT, &m_interrupt, nullptr);
    sigaction(SIGTERM, &m_terminate, nullptr);
}

Engine::Status::Status() : BaseStatusWrapper(master()->getStatus()) {}

void Engine::Status::checkException(Status *status)
{
    if (status->isDirty() && status->hasData()) throw errorOf(status->getErrors(), status);
}
