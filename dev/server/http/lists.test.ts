/*
 * Sends requests through a small Hono app, so that reading the query is tested along with
 * filtering and paging.
 */
import { expect, it } from "vitest";
import { matchesFilter, matchesSearch, pageOf } from "./lists.ts";
import { createRoutes } from "./routes.ts";

const ARTICLES = [
  { name: "Limón", status: "active" },
  { name: "Cebolla", status: "inactive" },
  { name: "Piña", status: "active" },
];

const app = createRoutes().get("/", (c) => {
  // Filtering comes before paging, so `total` counts the matches and not the whole list.
  const found = ARTICLES.filter(
    ({ name, status }) => matchesSearch(c, name) && matchesFilter(c, "status", status),
  );
  return c.json(
    pageOf(
      c,
      found.map(({ name }) => name),
    ),
  );
});

// Three articles at two per page make ceil(3 / 2) = 2 pages, and `page=0` falls back to 1.
it.each([
  ["pageSize=2&status=all", ["Limón", "Cebolla"], { page: 1, totalPages: 2, hasNextPage: true }],
  ["pageSize=2&page=2", ["Piña"], { hasNextPage: false, hasPreviousPage: true }],
  ["status=inactive&page=0", ["Cebolla"], { page: 1, total: 1 }],
  ["search=LIMON", ["Limón"], { total: 1 }],
  ["search=nada", [], { total: 0, hasNextPage: false }],
])("lists ?%s", async (query, items, meta) => {
  expect(await (await app.request(`/?${query}`)).json()).toMatchObject({ items, meta });
});
