import type { AgentTicketContext } from "./agentTicket.ts";

/** A kitchen ticket that the server queued for an online order. */
export interface AgentPrintJob extends AgentTicketContext {
  jobId?: string;
  printerId?: string;
  printerAddress?: string;
  payload?: unknown;
  ticketSettings?: unknown;
}

export interface AgentPrintAck {
  jobId?: string;
  printerId?: string;
  success: boolean;
  code?: "EX_BADPORT" | "NO_PRINTER";
}
