/*
 * Describes all the data that goes into one printed job, which `buildEscPosForPrintJob` takes as
 * its only argument. The job says what to print and for which area, and the order supplies the
 * dishes and amounts.
 */
import type { KitchenCourse } from "#src/store/rules/kitchenCourses.ts";
import type { LogoRaster } from "#src/store/rules/printLogo.ts";
import type { TicketSettingsSources } from "#src/store/rules/ticketSettings.ts";
import type { TicketComboComponent, TicketModifier, TicketPickup } from "../escPos/ticketContent.ts";
import type { PrinterConnection } from "../printers/printerRules.ts";
import type { PrintJobInstructions } from "./printJobInstructions.ts";
import type { PrintJobType } from "./printJobs.ts";

/** Everything needed to print one job, as it stands when the job is taken. */
export interface PrintJobContext {
  job: PrintJobInstructions & { id: string; type: PrintJobType; createdAt: string };
  organizationName: string;
  branchName: string;
  printerName: string;
  printerAddress: string;
  printerConnection: PrinterConnection;
  printerColumns: number;
  ticketSettings: TicketSettingsSources;
  printLogo: LogoRaster | null;
  /**
   * May be null for a test page; any other job without an order throws.
   */
  order: PrintOrder | null;
}

/** Amounts are in cents; `subtotal` is already net of `discount`. */
export interface PrintOrder {
  id: string;
  folio: string;
  serviceType: string;
  /**
   * When true, the kitchen ticket says delivery whatever `serviceType` holds.
   */
  hasDeliveryDetails: boolean;
  tableLabel: string;
  pickup: TicketPickup | null;
  waiterName: string | null;
  guestCount: number;
  /** What an online customer wrote for all his dishes. */
  customerNote: string;
  /**
   * Receipts fall back to "cash" when this is absent.
   */
  paymentMethod?: string;
  subtotal: number;
  discount: number;
  tip: number;
  total: number;
  paid: number;
  lines: PrintOrderLine[];
}

export interface PrintOrderLine {
  id: string;
  quantity: number;
  name: string;
  unitPrice: number;
  discountAmount: number;
  /**
   * Consulted for receipts only; the kitchen gets the dish either way.
   */
  showOnSalesTicket: boolean;
  notes: string | null;
  station: string;
  preparationAreaId: string | null;
  preparationAreaName: string | null;
  course: KitchenCourse;
  /**
   * Compared as text with the job's `createdAt`, so both must be written in the same format; null
   * matches no job.
   */
  sentAt: string | null;
  modifiers: TicketModifier[];
  comboComponents: TicketComboComponent[];
}
