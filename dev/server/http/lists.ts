import type { RouteContext } from "./routes.ts";

const DEFAULT_PAGE_SIZE = 25;

/** The page of a list that the request's `page` (from 1) and `pageSize` ask for. */
export function pageOf<Item>(c: RouteContext, items: readonly Item[]) {
  const page = positiveInteger(c.req.query("page"), 1);
  const pageSize = positiveInteger(c.req.query("pageSize"), DEFAULT_PAGE_SIZE);
  const totalPages = Math.max(1, Math.ceil(items.length / pageSize));
  return {
    items: items.slice((page - 1) * pageSize, page * pageSize),
    meta: {
      page,
      pageSize,
      total: items.length,
      totalPages,
      hasNextPage: page < totalPages,
      hasPreviousPage: page > 1,
    },
  };
}

/** The stretch of a list that the request's `limit` and `offset` ask for. */
export function sliceOf<Item>(c: RouteContext, items: readonly Item[]) {
  const limit = positiveInteger(c.req.query("limit"), DEFAULT_PAGE_SIZE);
  const offset = positiveInteger(c.req.query("offset"), 0);
  return { items: items.slice(offset, offset + limit), total: items.length, limit, offset };
}

/** Whether one of the texts holds the request's `search`, whatever the case and accents. */
export function matchesSearch(c: RouteContext, ...texts: (string | null | undefined)[]): boolean {
  const search = fold(c.req.query("search") ?? "").trim();
  return search === "" || texts.some((text) => fold(text ?? "").includes(search));
}

/** Whether the value passes the request's filter of that name; no filter and "all" pass everything. */
export function matchesFilter(c: RouteContext, name: string, value: string | null): boolean {
  const wanted = c.req.query(name);
  return !wanted || wanted === "all" || wanted === value;
}

function positiveInteger(text: string | undefined, fallback: number): number {
  const value = Number(text);
  return Number.isInteger(value) && value > 0 ? value : fallback;
}

function fold(text: string): string {
  return text
    .normalize("NFD")
    .replace(/\p{Diacritic}/gu, "")
    .toLowerCase();
}
