import type { ComponentProps } from "react";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import type { CashAdmin } from "../useCashAdmin.ts";

type RequestSheetProps = Omit<ComponentProps<typeof FormSheet>, "onClose"> & { cash: CashAdmin };

/** Steps aside for the PIN prompt, and shows a failure itself because it covers the screen's notice. */
export function RequestSheet({ cash, ...props }: RequestSheetProps) {
  return (
    <FormSheet
      {...props}
      visible={!cash.prompt.visible}
      saving={cash.busy}
      error={cash.notice?.text}
      onClose={cash.closeSheet}
    />
  );
}
