import { type AdminPage, appendAdminPage } from "#src/store/api/adminReplies.ts";
import { LoadMoreButton } from "./LoadMoreButton.tsx";
import type { AdminLoad } from "./useAdminLoad.ts";

type Listed = { id: string };

interface NextPageButtonProps<Data, List> {
  load: AdminLoad<Data>;
  /** The member of the screen's data that holds the pages loaded so far. */
  list: List;
  fetchPage(page: number): Promise<AdminPage<Listed>>;
  failureTitle: string;
  label?: string;
  busyLabel?: string;
}

/** `LoadMoreButton` for a list that the server numbers by pages. */
export function NextPageButton<List extends string, Data extends Record<List, AdminPage<Listed>>>({
  list,
  fetchPage,
  ...button
}: NextPageButtonProps<Data, List>) {
  return (
    <LoadMoreButton
      {...button}
      fetchNext={(data) => fetchPage(data[list].meta.page + 1)}
      append={(data, page) => ({ ...data, [list]: appendAdminPage(data[list], page) })}
    />
  );
}
