import { useEffect, useState } from "react";

/** The selected products' ids, in the order they were chosen. Each new first page drops those it lacks. */
export function useProductSelection(firstPage: readonly { id: string }[] | undefined) {
  const [ids, setIds] = useState<string[]>([]);

  useEffect(() => {
    if (firstPage)
      setIds((selected) => selected.filter((id) => firstPage.some((product) => product.id === id)));
  }, [firstPage]);

  function toggle(id: string): void {
    setIds((selected) =>
      selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id],
    );
  }

  return { ids, toggle, clear: () => setIds([]) };
}
