export type UpdateLogger = Record<"info" | "warn" | "error" | "debug", (...parts: unknown[]) => void>;

interface UpdateSettings {
  logger: UpdateLogger;
  autoDownload: boolean;
  autoInstallOnAppQuit: boolean;
  allowDowngrade: boolean;
  allowPrerelease: boolean;
}

interface UpdateEvents {
  checking(): void;
  available(version: string): void;
  notAvailable(feedVersion: string): void;
  progress(percent: number): void;
  error(error: unknown): void;
  downloaded(version: string): void;
}

/** A client of the generic feed that was fixed when the installer was made. */
export interface UpdateClient {
  configure(settings: UpdateSettings, events: UpdateEvents): void;
  check(): Promise<void>;
  /** Quits, installs silently and starts the application again. */
  quitAndInstall(): void;
}
