/** What fits of a table's name in a badge: "T4" as it is, "Barra 12" as "B12". */
export function tableMonogram(name: string): string {
  if (name.length <= 3 || /^\d+$/.test(name)) return name;
  const [initial = ""] = name;
  return initial.toUpperCase() + (name.match(/(?<=\D)\d{1,2}$/)?.[0] ?? "");
}
