/** A serving dome on a table that forms the T of Tolmar. The same picture is the page's icon. */
export function LogoMark({ size = 68, marginBottom = 24 }: { size?: number; marginBottom?: number }) {
  return (
    <img
      src="/favicon.svg"
      alt="Tolmar"
      width={size}
      height={size}
      draggable={false}
      style={{ alignSelf: "center", marginBottom }}
    />
  );
}
