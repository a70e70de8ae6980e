/**
 * Types the default export as a loader that takes no arguments and resolves to the sql.js API.
 */
declare module "sql.js/dist/sql-asm-memory-growth.js" {
  import type { SqlJsStatic } from "sql.js";

  export default function initSqlJs(): Promise<SqlJsStatic>;
}
