/*
 * Turns an open flag into a pill's tone and wording.
 */
import { Pill } from "#src/ui/display/Pill.tsx";

export function OpenStatePill({ open }: { open: boolean }) {
  return <Pill tone={open ? "success" : "neutral"}>{open ? "Abierta" : "Cerrada"}</Pill>;
}
