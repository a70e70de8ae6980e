/*
 * Colours a print message red for an error and green otherwise; null gives no text.
 */
import { Notice } from "#src/ui/display/Notice.tsx";
import type { ChargeNotice } from "../../rules/charge/chargeNotices.ts";

export function PrintNotice({ notice }: { notice: ChargeNotice | null }) {
  return <Notice tone={notice?.tone === "error" ? "danger" : "success"}>{notice?.text}</Notice>;
}
