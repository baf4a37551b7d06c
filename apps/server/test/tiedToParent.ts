import { spawnSync } from "node:child_process";

const hasSetpriv = spawnSync("setpriv", ["--version"]).status === 0;

/**
 * Wraps a command so that the kernel sends it `signal` when this process dies, even by SIGKILL.
 * That needs Linux's `setpriv`. Elsewhere the command is returned unchanged, and only an orderly stop ends it.
 */
export function tiedToParent(command: readonly string[], signal: "TERM" | "KILL"): string[] {
  return hasSetpriv ? ["setpriv", "--pdeathsig", signal, ...command] : [...command];
}
