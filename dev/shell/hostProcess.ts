import { fork } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import type { ShellAddresses, ShellOptions } from "./shellOptions.ts";

export interface HostProcess extends ShellAddresses {
  pid: number | undefined;
  exited: Promise<unknown>;
  /** Quits as a person would: the database is closed. */
  quit(): Promise<void>;
  /** Ends the process without warning, as a power cut would. */
  kill(): Promise<void>;
}

/**
 * Starts the real host in a process of its own. It shares this terminal, unless `onOutput` takes its output.
 * Gives null when the host quit before its window was ready, as a second start on one data folder does.
 */
export async function startHostProcess(
  options: ShellOptions,
  onOutput?: (text: string) => void,
): Promise<HostProcess | null> {
  const child = fork(join(import.meta.dirname, "main.ts"), [JSON.stringify(options)], {
    execArgv: [],
    stdio: onOutput ? ["ignore", "pipe", "pipe", "ipc"] : "inherit",
  });
  for (const stream of [child.stdout, child.stderr])
    stream?.setEncoding("utf8").on("data", (text) => onOutput?.(text));

  const exited = once(child, "exit");
  const ready = new Promise<ShellAddresses>((resolve) => child.once("message", resolve));
  const addresses = await Promise.race([ready, once(child, "close").then(() => null)]);
  if (!addresses) return null;

  return {
    ...addresses,
    pid: child.pid,
    exited,
    async quit() {
      if (child.connected) child.disconnect();
      await exited;
    },
    async kill() {
      child.kill("SIGKILL");
      await exited;
    },
  };
}
