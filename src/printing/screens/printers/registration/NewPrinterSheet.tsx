/*
 * Draws the sheet where a new printer is named, placed in a branch and station, given a paper
 * width and connected. The form values, the available areas and nearly all handlers come from
 * useNewPrinter, and the chips show those values and hand picks back to it. Paper is the
 * exception, resolved here between a profile and the two numbers the form stores. Submitting goes
 * through the hook's submit, and the PIN prompt is a sibling of the sheet, driven by the hook's
 * pinPrompt.
 */
import { AuthorizationPinModal } from "#src/identity/screens/authorization/AuthorizationPinModal.tsx";
import { findPrinterPaperProfile, PRINTER_PAPER_PROFILES } from "#src/store/rules/paperProfiles.ts";
import { Section } from "#src/ui/display/Section.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import {
  PRINTER_CASHIER_STATION_OPTION,
  printerConnectionOptions,
} from "../../../rules/printers/printerForm.ts";
import { PRINTER_STATION_LABELS } from "../../../rules/printers/printerRules.ts";
import { AddressPicker } from "./AddressPicker.tsx";
import { type NewPrinterProps, useNewPrinter } from "./useNewPrinter.ts";

/**
 * The cashier station is no preparation area, so it gets a reserved option value that sits in the
 * same chip row as the area ids. The row shows this chip when the form's station is "cashier" and
 * the chosen area's id otherwise.
 */
const CASHIER_OPTION = { value: PRINTER_CASHIER_STATION_OPTION, label: PRINTER_STATION_LABELS.cashier };
const PAPER_OPTIONS = PRINTER_PAPER_PROFILES.map((profile) => ({ value: profile.id, label: profile.label }));

export function NewPrinterSheet(props: NewPrinterProps) {
  const printer = useNewPrinter(props);
  const { form } = printer;
  const { values, errors } = form;
  // The form holds millimetres and columns but no profile id, so the selected chip and its hint
  // are worked out from that pair on every render.
  const paper = findPrinterPaperProfile(values.paperWidthMm, values.charsPerLine);

  // Writes both numbers of the profile in one patch, so the form never holds the width of one
  // profile with the columns of another. An id that matches no profile leaves the form as it was.
  function choosePaper(profileId: string): void {
    const profile = PRINTER_PAPER_PROFILES.find(({ id }) => id === profileId);
    if (profile) form.patch({ paperWidthMm: profile.widthMm, charsPerLine: profile.columns });
  }

  // The address picker is keyed by the connection, so choosing another connection mounts a fresh
  // picker and drops whatever state the previous one held.
  return (
    <>
      <FormSheet
        title="Nueva impresora"
        subtitle="Configura ubicación y conexión del dispositivo."
        maxWidth={600}
        submitLabel="Guardar impresora"
        savingLabel="Guardando…"
        saving={form.saving}
        error={form.error}
        onSubmit={printer.submit}
        onClose={props.onClose}
      >
        <Section title="GENERAL">
          <TextField label="Nombre" placeholder="Ej. Impresora cocina" autoFocus {...form.text("name")} />
        </Section>
        <Section title="UBICACIÓN">
          <ChoiceChips
            scroll
            label="Sucursal"
            options={optionsFromNamed(props.state.branches)}
            emptyLabel={<Text color="danger">Sin opciones disponibles</Text>}
            value={values.branchId}
            error={errors.branchId}
            onChange={printer.chooseBranch}
          />
          <ChoiceChips
            scroll
            label="Estación"
            options={[...optionsFromNamed(printer.areas), CASHIER_OPTION]}
            value={values.station === "cashier" ? CASHIER_OPTION.value : values.preparationAreaId}
            error={errors.preparationAreaId}
            onChange={printer.chooseStation}
          />
        </Section>
        <Section title="PAPEL">
          <ChoiceChips
            scroll
            label="Ancho"
            options={PAPER_OPTIONS}
            value={paper.id}
            hint={paper.hint}
            error={errors.charsPerLine}
            onChange={choosePaper}
          />
        </Section>
        <Section title="CONECTIVIDAD">
          <ChoiceChips
            scroll
            accessibilityLabel="Conexión"
            options={printerConnectionOptions(printer.hasDesktop, values.connection)}
            value={values.connection}
            onChange={printer.chooseConnection}
          />
          <AddressPicker key={values.connection} form={form} hasDesktop={printer.hasDesktop} />
        </Section>
      </FormSheet>
      <AuthorizationPinModal
        {...printer.pinPrompt}
        title="Confirmar PIN"
        description="Registrar una impresora necesita conexión. Confirma tu PIN para continuar."
      />
    </>
  );
}
