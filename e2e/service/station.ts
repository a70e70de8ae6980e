import { setTimeout as sleep } from "node:timers/promises";
import type { Page, WebSocket } from "@playwright/test";
import { press } from "../drivers/backoffice.ts";
import { type DemoRole, signInAs } from "../drivers/identity.ts";
import type { Device } from "../support/device.ts";
import type { Restaurant } from "../support/restaurant.ts";
import type { Post } from "./script.ts";

/** A power cut that the work's own writes didn't reach waits this long for those of the sync run after it. */
const SYNC_RUN_MS = 1000;
const WRITE = /"\s*(INSERT|UPDATE|DELETE)\b/;

/** Wherever it is noon now, so that no service runs into midnight or the turn of the business day. */
const HOURS_WEST = new Date().getUTCHours() - 12;
const ZONE_AT_NOON = `Etc/GMT${HOURS_WEST < 0 ? "" : "+"}${HOURS_WEST}`;

export type Stations = Record<Post, Station>;

/** An employee at a computer, which may be cut off from the internet, killed and started again. */
export class Station {
  readonly #restaurant: Restaurant;
  readonly #name: string;
  readonly #role: DemoRole;
  #device: Device | null = null;
  #onWrite: (() => void) | null = null;
  #isCutOff = false;

  constructor(restaurant: Restaurant, name: string, role: DemoRole) {
    this.#restaurant = restaurant;
    this.#name = name;
    this.#role = role;
  }

  /** Another one after each power cut. */
  get device(): Device {
    if (!this.#device) throw new Error(`${this.#name} is switched off.`);
    return this.#device;
  }

  get page(): Page {
    return this.device.page;
  }

  /** The name picks the data folder, so the computer comes back with what it had stored. */
  async switchOn(): Promise<void> {
    this.#device = await this.#restaurant.startDevice(this.#name, {
      reducedMotion: "reduce",
      timezoneId: ZONE_AT_NOON,
    });
    this.page.on("websocket", (socket) => this.#watchWrites(socket));
    if (this.#isCutOff) await this.device.goOffline();
    // Whatever had not printed is tried again, and may fail again, behind whoever signs in.
    const stillUnprinted = this.page.getByRole("alertdialog", { name: "Tickets pendientes de este equipo" });
    await this.page.addLocatorHandler(stillUnprinted, () => press(stillUnprinted, "Aceptar"));
    // The window's first socket opened before anyone listened.
    await this.device.open("/");
    await this.signIn();
  }

  async signIn(role = this.#role): Promise<void> {
    await signInAs(this.device, this.#restaurant.server, role);
  }

  async setConnection({ isCutOff }: { isCutOff: boolean }) {
    if (isCutOff !== this.#isCutOff) await (isCutOff ? this.device.goOffline() : this.device.goOnline());
    this.#isCutOff = isCutOff;
  }

  /** A return to the window starts a sync run at once, and a touch keeps an idle screen from locking. */
  async hurrySync(): Promise<void> {
    await this.page.evaluate(() => {
      for (const type of ["pointerdown", "focus"]) window.dispatchEvent(new Event(type));
    });
  }

  /** Kills the host as the page sends it that many writes, most often inside a transaction, and starts anew. */
  async cutPowerDuring(work: () => Promise<void>, afterWrites: number): Promise<void> {
    const { page, host } = this.device;
    const due = Promise.withResolvers<void>();
    let writes = 0;
    this.#onWrite = () => {
      writes += 1;
      if (writes >= afterWrites) due.resolve();
    };
    const working = work().then(() => sleep(SYNC_RUN_MS));
    await Promise.race([working, due.promise]);
    this.#onWrite = null;
    await host.kill();
    // Closing the window ends at once whatever the employee was still waiting for.
    await page.context().close();
    await working.catch(() => {});
    await this.switchOn();
  }

  #watchWrites(socket: WebSocket): void {
    socket.on("framesent", ({ payload }) => {
      if (WRITE.test(String(payload))) this.#onWrite?.();
    });
  }
}
