/** The bills that customers hand over grow with the amount. */
function stepFor(cents: number): number {
  if (cents < 20_000) return 5_000;
  if (cents < 100_000) return 10_000;
  return cents < 500_000 ? 50_000 : 100_000;
}

/** The exact amount, then the next round ones. */
export function buildCashQuickAmounts(amount: number, count = 4): number[] {
  if (!Number.isFinite(amount) || amount <= 0 || count <= 0) return [];
  const exact = Math.ceil(amount);
  const step = stepFor(exact);
  const wholeSteps = Math.floor(exact / step);
  return Array.from({ length: count }, (_, index) => (index === 0 ? exact : (wholeSteps + index) * step));
}
