import { useEffect, useState } from "react";
import { errorMessage } from "#src/lib/errorMessage.ts";
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { getAdminCatalogProductDetail } from "../../api/productsClient.ts";
import type { AdminCatalogProductDetail } from "../../rules/catalogRecords.ts";

const FALLBACK_ERROR = "No se pudo completar la acción.";

export type ChangeKey =
  | "image-upload"
  | "image-remove"
  | "media-url"
  | "ingredients"
  | "allergens"
  | "modifier"
  | "modifier-delete"
  | "modifier-group"
  | "modifier-group-delete"
  | "combo-group"
  | "combo-option";

export type ProductConfiguration = ReturnType<typeof useProductConfiguration>;

/** What each section of the sheet is given. */
export interface SectionProps {
  configuration: ProductConfiguration;
  detail: AdminCatalogProductDetail;
}

/** One product's detail, and the changes to it: one at a time, each followed by a fresh read. */
export function useProductConfiguration(productId: string, api: AdminApiOptions, onUpdated: () => unknown) {
  const [loaded, setLoaded] = useState<{ detail?: AdminCatalogProductDetail; revision: number }>({
    revision: 0,
  });
  const [loading, setLoading] = useState(true);
  const [notice, setNotice] = useState("");
  const { run, busy, busyKey, error, setError } = useAction();
  const showFailure = (failure: unknown) => setError(errorMessage(failure, FALLBACK_ERROR));

  const loadDetail = useStableCallback(async () => {
    setLoading(true);
    try {
      const detail = await getAdminCatalogProductDetail(productId, api);
      setLoaded(({ revision }) => ({ detail, revision: revision + 1 }));
    } catch (failure) {
      showFailure(failure);
    }
    setLoading(false);
  });

  useEffect(() => void loadDetail(), [loadDetail]);

  /** Whatever `send` throws is shown, so it may also refuse its form before sending anything. */
  function change(key: ChangeKey, doneNotice: string, send: () => Promise<unknown>): Promise<boolean> {
    async function sendAndReload(): Promise<void> {
      setNotice("");
      await send();
      await loadDetail();
      onUpdated();
      setNotice(doneNotice);
    }
    return run(sendAndReload, { key, fallbackError: FALLBACK_ERROR });
  }

  return {
    productId,
    api,
    detail: loaded.detail,
    /** Counts the reads: a draft of the detail starts over with each. */
    revision: loaded.revision,
    loading,
    busy,
    isRunning: (key: ChangeKey) => busyKey === key,
    change,
    error,
    notice,
    setError,
    showFailure,
    clearMessages(): void {
      setError(null);
      setNotice("");
    },
  };
}
