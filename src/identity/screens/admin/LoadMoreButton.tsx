/*
 * Fetches the next page of a list and appends it to the data already loaded, with the button busy
 * meanwhile. The revision taken before the request is compared by identity afterwards, which tells
 * whether another load has started.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { Row } from "#src/ui/layout/Stack.tsx";
import type { AdminLoad } from "./useAdminLoad.ts";

interface LoadMoreButtonProps<Data, Page> {
  load: AdminLoad<Data>;
  fetchNext(data: Data): Promise<Page>;
  append(data: Data, page: Page): Data;
  failureTitle: string;
  label?: string;
  busyLabel?: string;
}

/** Render it while a list has more pages. A page is dropped when the list was loaded again meanwhile. */
export function LoadMoreButton<Data, Page>(props: LoadMoreButtonProps<Data, Page>) {
  const { load, fetchNext, append, failureTitle, label = "Cargar más", busyLabel = label } = props;
  const { run, busy } = useAction();

  async function loadNextPage(): Promise<void> {
    const revision = load.revision();
    // The revision is null while a load runs, so a press then does nothing.
    if (!revision || load.data === undefined) return;
    const isCurrent = () => load.revision() === revision;
    try {
      const page = await fetchNext(load.data);
      // `append` gets the data as it is now, keeping changes made during the fetch.
      if (isCurrent()) load.update((data) => append(data, page));
    } catch (error) {
      // A failure matters only to the list it was meant for.
      if (isCurrent()) throw error;
    }
  }

  return (
    <Row justify="center">
      <Button
        variant="secondary"
        size="sm"
        label={busy ? busyLabel : label}
        busy={busy}
        onPress={() => run(loadNextPage, { alertTitle: failureTitle })}
      />
    </Row>
  );
}
