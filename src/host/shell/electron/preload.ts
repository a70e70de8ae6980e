// Runs in the window's isolated context, before the page's own scripts.
import { contextBridge, ipcRenderer } from "electron";
import { BRIDGE_GLOBAL } from "#src/bridge/channels.ts";
import { createBridge } from "#src/bridge/createBridge.ts";

contextBridge.exposeInMainWorld(
  BRIDGE_GLOBAL,
  createBridge((channel, args) => ipcRenderer.invoke(channel, ...args), process.platform),
);
