#include "media/decoder/confinement.h"

#include <fcntl.h>
#include <linux/audit.h>
#include <linux/filter.h>
#include <linux/landlock.h>
#include <linux/sched.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>
#include <initializer_list>
#include <vector>

namespace {

#if defined(__x86_64__)
constexpr unsigned architecture = AUDIT_ARCH_X86_64;
#elif defined(__aarch64__)
constexpr unsigned architecture = AUDIT_ARCH_AARCH64;
#endif

#if defined(__x86_64__) || defined(__aarch64__)

constexpr int refusedCalls[] = {
    // Other programs: to reach them, here or far away,
    SYS_socket,
    SYS_socketpair,
    SYS_connect,
    SYS_bind,
    SYS_ioctl,
    SYS_io_uring_setup,
    SYS_shmat,
    SYS_shmctl,
    SYS_msgsnd,
    SYS_msgrcv,
    SYS_msgctl,
    SYS_semop,
    SYS_semtimedop,
    SYS_semctl,
    SYS_mq_open,
    SYS_mq_unlink,
    SYS_keyctl,
    SYS_add_key,
    SYS_request_key,
    // to start or signal them,
    SYS_execve,
    SYS_execveat,
    SYS_kill,
    SYS_tkill,
    SYS_tgkill,
    SYS_rt_sigqueueinfo,
    SYS_rt_tgsigqueueinfo,
    SYS_pidfd_send_signal,
    // and to get at their memory and files.
    SYS_ptrace,
    SYS_process_vm_readv,
    SYS_process_vm_writev,
    SYS_pidfd_open,
    SYS_pidfd_getfd,
    SYS_perf_event_open,
    SYS_bpf,
    SYS_userfaultfd,
    SYS_unshare,
    SYS_setns,
    SYS_mount,
    // Files: what isn't opened to read, and locks, which would keep the application from its own.
    SYS_flock,
    SYS_openat2,
    SYS_open_by_handle_at,
    SYS_truncate,
    SYS_unlinkat,
    SYS_renameat,
    SYS_renameat2,
    SYS_linkat,
    SYS_symlinkat,
    SYS_mkdirat,
    SYS_mknodat,
    SYS_fchmod,
    SYS_fchmodat,
    SYS_fchown,
    SYS_fchownat,
    SYS_utimensat,
    SYS_setxattr,
    SYS_lsetxattr,
    SYS_fsetxattr,
    SYS_removexattr,
    SYS_lremovexattr,
    SYS_fremovexattr,
#ifdef __x86_64__ // has older names for the same
    SYS_fork,
    SYS_vfork,
    SYS_creat,
    SYS_unlink,
    SYS_rename,
    SYS_link,
    SYS_symlink,
    SYS_mkdir,
    SYS_rmdir,
    SYS_mknod,
    SYS_chmod,
    SYS_chown,
    SYS_lchown,
    SYS_utime,
    SYS_utimes,
    SYS_futimesat,
#endif
};

// The program that the kernel runs before each system call of this process.
class Filter {
public:
    Filter()
    {
        load(offsetof(seccomp_data, arch));
        add(BPF_JMP | BPF_JEQ | BPF_K, architecture, 1, 0);
        add(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM);
        loadCall();
    }

    // Refuses what passes the test: a call by its number, or by the argument that was loaded.
    void refuse(int test, unsigned value, int error = EPERM)
    {
        add(BPF_JMP | BPF_K | test, value, 0, 1);
        add(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | unsigned(error));
    }

    // Refuses a call if the lower half of one argument passes the test with one of the values.
    void refuseWith(int call, int argument, int test, std::initializer_list<unsigned> values)
    {
        add(BPF_JMP | BPF_JEQ | BPF_K, unsigned(call), 0, 2 * int(values.size()) + 2);
        loadArgument(argument);
        for (const unsigned value : values)
            refuse(test, value);
        loadCall();
    }

    // Refuses a call unless the argument has this bit.
    void refuseWithout(int call, int argument, unsigned bit)
    {
        add(BPF_JMP | BPF_JEQ | BPF_K, unsigned(call), 0, 4);
        loadArgument(argument);
        add(BPF_JMP | BPF_JSET | BPF_K, bit, 1, 0);
        add(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM);
        loadCall();
    }

    void enforce()
    {
        add(BPF_RET | BPF_K, SECCOMP_RET_ALLOW);
        const sock_fprog program{static_cast<unsigned short>(m_rules.size()), m_rules.data()};
        syscall(SYS_seccomp, SECCOMP_SET_MODE_FILTER, SECCOMP_FILTER_FLAG_TSYNC, &program);
    }

private:
    void loadCall() { load(offsetof(seccomp_data, nr)); }
    void loadArgument(int number) { load(offsetof(seccomp_data, args) + std::size_t(number) * sizeof(__u64)); }
    void load(std::size_t offset) { add(BPF_LD | BPF_W | BPF_ABS, unsigned(offset)); }
    void add(int code, unsigned value, int ifTrue = 0, int ifFalse = 0)
    {
        m_rules.push_back({static_cast<__u16>(code), static_cast<__u8>(ifTrue), static_cast<__u8>(ifFalse), value});
    }

    std::vector<sock_filter> m_rules;
};

void limitCalls()
{
    Filter filter;
    // Younger calls than this list knows don't exist here, as on an older system. Programs are ready for that.
    constexpr int firstUnknown = 451;
    filter.refuse(BPF_JGE, firstUnknown, ENOSYS);
    for (const int call : refusedCalls)
        filter.refuse(BPF_JEQ, unsigned(call));
    constexpr unsigned writing = O_WRONLY | O_RDWR | O_CREAT | O_TRUNC;
    filter.refuseWith(SYS_openat, 2, BPF_JSET, {writing});
#ifdef __x86_64__
    filter.refuseWith(SYS_open, 1, BPF_JSET, {writing});
#endif
    // The first two have the system signal whom they name, the others lock a file.
    filter.refuseWith(SYS_fcntl, 1, BPF_JEQ, {F_SETOWN, F_SETOWN_EX, F_SETLK, F_SETLKW, F_OFD_SETLK, F_OFD_SETLKW, F_SETLEASE});
    // Threads, but no processes, which could outlive the application. The flags of clone3() can't be looked at: without it the C
    // library takes clone().
    filter.refuse(BPF_JEQ, SYS_clone3, ENOSYS);
    filter.refuseWithout(SYS_clone, 0, CLONE_THREAD);
    // Other processes, and all of a group or user
    for (const int call :
        {SYS_prlimit64, SYS_sched_setparam, SYS_sched_setscheduler, SYS_sched_setaffinity, SYS_sched_setattr, SYS_setpriority})
        filter.refuseWith(call, 0, BPF_JGT, {0});
    filter.refuseWith(SYS_setpriority, 1, BPF_JGT, {0});
    constexpr int oneProcess = 1; // by <linux/ioprio.h>, which some versions of Debian 12 write in C that is no C++
    filter.refuseWith(SYS_ioprio_set, 0, BPF_JGT, {oneProcess});
    filter.refuseWith(SYS_ioprio_set, 1, BPF_JGT, {0});
    filter.enforce();
}

#else

void limitCalls()
{
}

#endif

// Changes of files once more, and the memory of other processes, which are files to read as well.
void limitFiles()
{
    const landlock_ruleset_attr rights{.handled_access_fs = LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_WRITE_FILE
            | LANDLOCK_ACCESS_FS_REMOVE_DIR | LANDLOCK_ACCESS_FS_REMOVE_FILE | LANDLOCK_ACCESS_FS_MAKE_CHAR
            | LANDLOCK_ACCESS_FS_MAKE_DIR | LANDLOCK_ACCESS_FS_MAKE_REG | LANDLOCK_ACCESS_FS_MAKE_SOCK
            | LANDLOCK_ACCESS_FS_MAKE_FIFO | LANDLOCK_ACCESS_FS_MAKE_BLOCK | LANDLOCK_ACCESS_FS_MAKE_SYM};
    const int ruleset = int(syscall(SYS_landlock_create_ruleset, &rights, sizeof rights, 0));
    if (ruleset < 0)
        return;
    syscall(SYS_landlock_restrict_self, ruleset, 0);
    close(ruleset);
}

} // namespace

void confine()
{
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0); // without which neither guard may be set up
    limitFiles();
    limitCalls();
}
