import { MXN } from "#src/lib/money.ts";

export function billNumber(orderId: string): string {
  return `#${orderId.slice(-4).toUpperCase()}`;
}

export function deduction(cents: number): string {
  return `-${MXN(cents)}`;
}
