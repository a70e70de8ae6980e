// The package ships its types but leaves them out of its `exports`.
declare module "better-sqlite3-multiple-ciphers" {
  const Database: typeof import("../../../node_modules/better-sqlite3-multiple-ciphers/index.d.ts");
  export default Database;
}
