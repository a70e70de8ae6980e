import { Muted } from "#src/ui/display/Text.tsx";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { CameraSheet } from "#src/ui/pictures/CameraSheet.tsx";
import { canShowPicture } from "#src/ui/pictures/canShowPicture.ts";
import {
  removeAdminCatalogProductImage,
  updateAdminCatalogProductMedia,
  uploadAdminCatalogProductImage,
} from "../../api/productMediaClient.ts";
import { getAdminCatalogProductDetail } from "../../api/productsClient.ts";
import type { AdminCatalogMedia } from "../../rules/catalogRecords.ts";
import { hostedImageToInput, productImageForm } from "../../rules/productImage.ts";
import { CardAction } from "../CardAction.tsx";
import styles from "./ImageSection.module.css";
import { SaveButton } from "./SaveButton.tsx";
import { useImageChoice } from "./useImageChoice.ts";
import type { SectionProps } from "./useProductConfiguration.ts";

const UPDATED = "Imagen actualizada.";
const NOT_SHOWN =
  "La dirección se guardó, pero los equipos no pueden mostrar esa imagen. Súbela con Camara o Galeria.";

export function ImageSection({ configuration, detail: { media } }: SectionProps) {
  const { productId, api, busy, change } = configuration;
  const form = useForm({ imageUrl: media.imageUrl, altText: media.altText });

  const upload = (image: Blob) =>
    change("image-upload", UPDATED, () =>
      uploadAdminCatalogProductImage(productId, productImageForm(image, form.values.altText), api),
    );
  const remove = () =>
    change("image-remove", "Imagen eliminada.", () => removeAdminCatalogProductImage(productId, api));
  async function saveAddress(): Promise<void> {
    let canBeShown = true;
    await change("media-url", UPDATED, async () => {
      const { imageUrl, altText } = (await getAdminCatalogProductDetail(productId, api)).media;
      const body = hostedImageToInput(form.appliedTo({ imageUrl, altText }));
      await updateAdminCatalogProductMedia(productId, body, api);
      canBeShown = await canShowPicture(body.imageUrl);
    });
    if (canBeShown) return;
    configuration.clearMessages();
    configuration.setError(NOT_SHOWN);
  }

  const { openCamera, openGallery, camera } = useImageChoice(configuration, upload);

  return (
    <Stack gap={14}>
      <Row gap={16} align="start">
        <Preview media={media} />
        <Stack grow>
          <TextField
            label="Texto alternativo"
            placeholder="Describe la imagen"
            maxLength={180}
            readOnly={busy}
            {...form.text("altText")}
          />
          <Row wrap gap={6}>
            <CardAction icon="camera" label="Camara" disabled={busy} onPress={openCamera} />
            <CardAction icon="image" label="Galeria" disabled={busy} onPress={openGallery} />
            {media.imageUrl && (
              <CardAction variant="dangerSoft" icon="trash" label="Quitar" disabled={busy} onPress={remove} />
            )}
          </Row>
        </Stack>
      </Row>
      <TextField
        label="URL de imagen"
        placeholder="https://..."
        inputMode="url"
        autoCapitalize="none"
        readOnly={busy}
        {...form.text("imageUrl")}
      />
      <SaveButton
        configuration={configuration}
        change="media-url"
        label="Guardar URL"
        onPress={saveAddress}
      />
      <Muted>JPEG, PNG o WebP; máximo 2 MB. La URL permite usar una imagen ya hospedada.</Muted>
      {camera && <CameraSheet {...camera} />}
    </Stack>
  );
}

function Preview({ media }: { media: AdminCatalogMedia }) {
  return (
    <div className={styles.preview}>
      {media.imageUrl ? (
        <img src={media.imageUrl} alt={media.altText || "Imagen del producto"} />
      ) : (
        <Muted>Sin imagen</Muted>
      )}
    </div>
  );
}
