// Installs the packages when they are missing or older than the lock file. It brings the project's own
// Node with them, so this is the one file that must run on the system's Node 20, without any package.
import { spawnSync } from "node:child_process";
import { statSync } from "node:fs";

const root = new URL("..", import.meta.url);
const modifiedAt = (path) => statSync(new URL(path, root), { throwIfNoEntry: false })?.mtimeMs ?? 0;
const installedAt = modifiedAt("node_modules/.package-lock.json");

if (installedAt < modifiedAt("package-lock.json")) {
  console.log("Installing packages…");
  // `npm ci` empties node_modules first, which Windows refuses while the Node in it is running.
  const action = installedAt === 0 ? "ci" : "install";
  // Quiet, since npm warns about every package that wants a newer Node than the one it is about to get.
  const command = `npm ${action} --include=dev --loglevel=error`;
  if (spawnSync(command, { cwd: root, shell: true, stdio: "inherit" }).status !== 0) {
    console.error("The packages could not be installed: check the connection to the npm registry.");
    process.exit(1);
  }
}
