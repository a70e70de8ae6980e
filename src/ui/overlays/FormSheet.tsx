import { useRef } from "react";
import { Button, type ButtonVariant } from "../controls/Button.tsx";
import { ErrorBanner } from "../display/ErrorBanner.tsx";
import type { IconName } from "../display/Icon.tsx";
import { Row } from "../layout/Stack.tsx";
import { AdaptiveSheet, type AdaptiveSheetProps } from "./AdaptiveSheet.tsx";
import styles from "./FormSheet.module.css";

interface FormSheetProps extends AdaptiveSheetProps {
  title: string;
  onSubmit(): unknown;
  /** Disables every control and keeps the sheet from closing. */
  saving?: boolean;
  /** Shown at the top. */
  error?: string | null;
  submitLabel?: string;
  /** The submit button's text while saving. */
  savingLabel?: string;
  submitVariant?: ButtonVariant;
  submitIcon?: IconName;
  submitDisabled?: boolean;
  cancelLabel?: string;
}

/** A sheet of fields with cancel and submit buttons; `footer` stands above them. */
export function FormSheet(props: FormSheetProps) {
  const {
    saving = false,
    error,
    submitLabel = "Guardar",
    savingLabel = submitLabel,
    submitVariant,
    ...rest
  } = props;
  const { submitIcon, submitDisabled, cancelLabel = "Cancelar", children, ...sheet } = rest;
  const fields = useRef<HTMLFieldSetElement>(null);

  /** A refused field may lie beyond the fold, where nothing would seem to have happened. */
  function submit(): void {
    sheet.onSubmit();
    requestAnimationFrame(() =>
      fields.current?.querySelector("[role=alert]")?.scrollIntoView({ block: "nearest" }),
    );
  }

  const footer = (
    <>
      {sheet.footer}
      <Row equal gap={10} align="stretch">
        <Button variant="secondary" label={cancelLabel} disabled={saving} onPress={sheet.onClose} />
        <Button
          submit
          variant={submitVariant}
          icon={submitIcon}
          label={saving ? savingLabel : submitLabel}
          busy={saving}
          disabled={submitDisabled}
        />
      </Row>
    </>
  );
  return (
    <AdaptiveSheet
      scroll
      {...sheet}
      footer={footer}
      onSubmit={submit}
      onClose={() => saving || sheet.onClose()}
    >
      <ErrorBanner message={error} />
      <fieldset ref={fields} className={styles.fields} disabled={saving}>
        {children}
      </fieldset>
    </AdaptiveSheet>
  );
}
