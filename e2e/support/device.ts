import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { type HostProcess, startHostProcess } from "#dev/shell/hostProcess.ts";
import { downloadsFolderOf, type ShellOptions } from "#dev/shell/shellOptions.ts";
import type { SqlRow } from "#src/bridge/records.ts";

type Param = string | number | null;

/** One computer of the restaurant: a real host with its own data folder, and its window. */
export class Device {
  readonly page: Page;
  readonly shellOptions: ShellOptions;
  /** Everything that its hosts have written to the console. */
  log = "";
  #host: HostProcess | null = null;

  constructor(page: Page, shellOptions: ShellOptions) {
    this.page = page;
    this.shellOptions = shellOptions;
  }

  /** Another one after each start. */
  get host(): HostProcess {
    if (!this.#host)
      throw new Error(`The host of ${this.shellOptions.hostname} is not running.\n${this.log}`);
    return this.#host;
  }

  get downloadsFolder(): string {
    return downloadsFolderOf(this.shellOptions.deviceFolder);
  }

  async start(): Promise<void> {
    this.#host = await startHostProcess(this.shellOptions, (text) => {
      this.log += text;
    });
    await this.page.goto(this.host.openUrl);
  }

  async quit(): Promise<void> {
    await this.#end((host) => host.quit());
  }

  /** A power cut: the host gets no chance to finish anything. */
  async kill(): Promise<void> {
    await this.#end((host) => host.kill());
  }

  async restart(): Promise<void> {
    await this.quit();
    await this.start();
  }

  /** Loads a route afresh, which signs the employee out, as any reload does. */
  async open(path: string): Promise<void> {
    await this.page.goto(this.host.origin + path);
  }

  /** Cuts this device's internet only; `server.stop()` cuts everyone's. */
  async goOffline(): Promise<void> {
    await this.page.route(this.#apiPattern, (route) => route.abort("internetdisconnected"));
  }

  async goOnline(): Promise<void> {
    await this.page.unroute(this.#apiPattern);
  }

  /** Runs one statement on the device's database, through the bridge. */
  sql<Row = SqlRow>(sql: string, ...params: Param[]): Promise<Row[]> {
    return this.page.evaluate(
      ([text, values]) => {
        if (!window.tolmarDesktop) throw new Error("The page has no bridge.");
        return window.tolmarDesktop.db.getAllAsync<Row>(text, values);
      },
      [sql, params] as const,
    );
  }

  /** A file that went through Save-as. */
  savedFile(name: string): Promise<Buffer> {
    return readFile(join(this.downloadsFolder, name));
  }

  get #apiPattern(): string {
    return `${this.shellOptions.apiUrl}/**`;
  }

  async #end(stop: (host: HostProcess) => Promise<void>): Promise<void> {
    if (this.#host) await stop(this.#host);
    this.#host = null;
    if (!this.page.isClosed()) await this.page.goto("about:blank");
  }
}
