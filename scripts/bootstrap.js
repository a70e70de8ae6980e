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
  // npm 10 knows no `allowScripts`, and would compile the SQLite engine although it comes with its binaries.
  npm(`${action} --include=dev --ignore-scripts`);
}

// The one install script that is needed: it fetches the Node for this system.
if (modifiedAt("node_modules/node/bin/node") === 0) npm("rebuild node");

function npm(command) {
  // Quiet, since npm warns about every package that wants a newer Node than the one it is about to get.
  const { status } = spawnSync(`npm ${command} --loglevel=error`, {
    cwd: root,
    shell: true,
    stdio: "inherit",
  });
  if (status === 0) return;
  console.error(`The packages could not be installed: "npm ${command}" failed, as it says above.`);
  process.exit(1);
}
