/*
 * Writes content to a uniquely named file in one temporary folder, lends its path to a task and
 * removes it afterwards.
 */
import { mkdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Gives `work` a file that no other job shares, and deletes it when the work settles. */
export async function withScratchFile<Result>(
  name: { prefix: string; extension: string },
  content: string | Uint8Array,
  work: (file: string) => Promise<Result>,
): Promise<Result> {
  const random = Math.random().toString(36).slice(2, 8);
  const file = join(
    await scratchDir(),
    `${name.prefix}-${process.pid}-${Date.now()}-${random}${name.extension}`,
  );
  try {
    // The wx flag makes the write fail if the name is taken, instead of replacing another job's
    // bytes.
    await writeFile(file, content, { flag: "wx" });
    return await work(file);
  } finally {
    // Not awaited: the job's outcome neither waits for the deletion nor changes if it fails.
    rm(file, { force: true }).catch(() => {});
  }
}

async function scratchDir(): Promise<string> {
  const folder = join(tmpdir(), "tolmar-escritorio");
  await mkdir(folder, { recursive: true });
  return folder;
}
