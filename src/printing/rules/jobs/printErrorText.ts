const UNREACHABLE =
  /\bE(CONNREFUSED|CONNRESET|HOSTUNREACH|HOSTDOWN|NETUNREACH|TIMEDOUT|PIPE)\b|espera agotado conectando/;

/** How a dead connection was noticed stays at the end, for support. */
export function explainPrintError(error: string): string {
  if (!UNREACHABLE.test(error)) return error;
  return `La impresora no responde. Revisa que esté encendida y conectada a la red. (${error})`;
}
