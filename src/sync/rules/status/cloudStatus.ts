/*
 * Turns the server's sync answer into a short diagnostic, labelled figures for the admin card, and
 * a preview of a conflict. All of it hangs on `status`: an answer that is not `ready` has no
 * remote figures, so `summarizeCloud` passes it on unchanged, and `cloudFigures` accepts the ready
 * form alone. The functions are pure and share no state.
 */
import { formatMoment } from "#src/lib/dates.ts";
import { truncate } from "#src/lib/text.ts";
import type { BackendSyncOverview, SyncPayload } from "../wire.ts";

/** What the server said when it was last asked, or why it said nothing. */
export type CloudStatus = BackendSyncOverview | { status: "error"; error: string };

export type CloudOverview = Extract<CloudStatus, { status: "ready" }>;

export type BackendDiagnostic =
  | Exclude<CloudStatus, CloudOverview>
  | {
      status: "available";
      lastEventReceivedAt: string | null;
      openConflictCount: number;
      snapshotReceivedAt: string | null;
    };

const PREVIEW_LENGTH = 180;

/** Figures and instants only: none of the server's records. */
export function summarizeCloud(cloud: CloudStatus): BackendDiagnostic {
  // Past this line the type is narrowed to the ready form, which makes `remoteStatus` and
  // `snapshot` readable.
  if (cloud.status !== "ready") return cloud;
  const { lastEventReceivedAt, openConflictCount } = cloud.remoteStatus;
  const snapshotReceivedAt = cloud.snapshot?.receivedAt ?? null;
  return { status: "available", lastEventReceivedAt, openConflictCount, snapshotReceivedAt };
}

export function cloudFigures({ remoteStatus, snapshot, materializedRecords: records }: CloudOverview) {
  // A missing snapshot, a missing list and a value that is no list all count as 0, so a zero does
  // not prove that the backup holds an empty list.
  const backedUp = (name: string) => {
    const list = snapshot?.payload[name];
    return Array.isArray(list) ? list.length : 0;
  };
  // Payments are counted among the operations too: five records of which two are payments show 5
  // and 2.
  return {
    "Último evento": formatMoment(remoteStatus.lastEventReceivedAt),
    "Último respaldo": formatMoment(snapshot?.receivedAt),
    Sucursales: backedUp("branches"),
    Productos: backedUp("menuItems"),
    Mesas: backedUp("tables"),
    Impresoras: backedUp("printers"),
    "Operaciones respaldadas": records.length,
    Pagos: records.filter(({ aggregateType }) => aggregateType === "payment").length,
  };
}

/** Empty when the payload says nothing. */
export function previewConflictPayload(payload: SyncPayload): string {
  // Members whose value is undefined vanish in JSON, so a payload of nothing else also gives "{}"
  // and no preview.
  const json = JSON.stringify(payload);
  return json === "{}" ? "" : truncate(json, PREVIEW_LENGTH);
}
