/*
 * Turns the filters of a stock list into a path with a query. The members are picked by name and
 * in a fixed order, so other members of the caller's object never reach the URL.
 */
import type { AdminApiOptions } from "#src/store/api/adminApi.ts";
import { withListQuery } from "#src/store/api/listQuery.ts";

export interface ListParams {
  branchId?: string;
  search?: string;
  /** Sent as it is, "all" included. */
  status?: string;
  page?: number;
  pageSize?: number;
  /** For articles and their movements. */
  ingredientId?: string;
}

export type ListRequest<Params = ListParams> = AdminApiOptions & { params?: Params };

export function listPath(path: string, params: ListParams = {}): string {
  const { branchId, search, status, page, pageSize, ingredientId } = params;
  return withListQuery(path, { branchId, search, status, page, pageSize, ingredientId });
}
