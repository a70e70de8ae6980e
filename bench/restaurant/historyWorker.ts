// A thread of its own, because the stand-in servers live in the main one and must go on answering.
import { workerData } from "node:worker_threads";
import { withConnection } from "#src/host/database/connection.ts";
import { multiplySale } from "./history.ts";

const { file, keyHex, sales }: { file: string; keyHex: string; sales: number } = workerData;
withConnection(file, keyHex, (connection) => multiplySale(connection, sales));
