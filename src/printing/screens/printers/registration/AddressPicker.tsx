/*
 * Lets the user choose a printer's address, either from a search that suits the form's connection
 * or by typing it. Both ways end in the same form: a picked printer patches the form's values, and
 * the text field is bound to its address. The search lists get the current address back, so they
 * can mark the printer that is selected.
 */
import { useRef } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import type { Form } from "#src/ui/hooks/useForm.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import { pickedPrinterChanges } from "../../../rules/printers/newPrinterForm.ts";
import type { PrinterFormValues } from "../../../rules/printers/printerForm.ts";
import type { PrinterConnection } from "../../../rules/printers/printerRules.ts";
import type { PickerProps } from "./FoundPrinters.tsx";
import { BluetoothSearch, LanSearch } from "./SearchPickers.tsx";
import { PairedPrinters, WindowsQueues } from "./WindowsPickers.tsx";

/**
 * One entry per connection, so a new connection won't compile without its texts. Windows has no
 * typeIt, and therefore no link that leads to the field.
 */
const ADDRESS_FIELDS: Record<PrinterConnection, { label: string; placeholder: string; typeIt?: string }> = {
  lan: { label: "IP o host", placeholder: "192.168.1.40:9100", typeIt: "Ingresar IP manualmente" },
  bluetooth: {
    label: "MAC / identificador Bluetooth",
    placeholder: "00:11:22:33:44:55",
    typeIt: "Ingresar MAC manualmente",
  },
  windows: {
    label: "Nombre de la impresora en Windows",
    placeholder: "Nombre exacto en Windows (ej. 80mm Series Printer)",
  },
};

/** The printers that can be found on the form's connection, above the field that takes any address. */
export function AddressPicker({ form, hasDesktop }: { form: Form<PrinterFormValues>; hasDesktop: boolean }) {
  const { connection, address } = form.values;
  // typeIt is split off because the rest is spread onto the TextField, which should get just its
  // label and placeholder.
  const { typeIt, ...field } = ADDRESS_FIELDS[connection];
  // Lets the link above the field move the focus into it.
  const input = useRef<HTMLInputElement>(null);
  const picker: PickerProps = {
    address,
    // The changes are worked out from the current values as well as the pick, so that a suggested
    // name can be weighed against what the form already holds.
    onPick: (picked, suggestedName) => form.patch(pickedPrinterChanges(form.values, picked, suggestedName)),
  };

  // At most one search shows at a time. For Bluetooth the desktop lists printers that are already
  // paired, and other devices search for them. The text field is there in each case, so a printer
  // that no search finds can still be entered.
  return (
    <>
      {connection === "lan" && <LanSearch {...picker} />}
      {connection === "bluetooth" &&
        (hasDesktop ? <PairedPrinters {...picker} /> : <BluetoothSearch {...picker} />)}
      {connection === "windows" && <WindowsQueues {...picker} />}
      {typeIt && (
        <Row gap={4}>
          <Muted>¿No aparece? </Muted>
          <Button variant="link" size="sm" label={typeIt} onPress={() => input.current?.focus()} />
        </Row>
      )}
      <TextField ref={input} {...field} {...form.text("address")} />
    </>
  );
}
