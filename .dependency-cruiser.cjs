/** A feature's `data/` may use the `data/` of those before it, never of those after it. */
const FEATURES = [
  "identity",
  "catalog",
  "stock",
  "printing",
  "orders",
  "customers",
  "sync",
  "checkout",
  "backoffice",
  "reports",
];

/**
 * Keeps the feature's name in a capturing group, which the `api` rule reads back as `$1`: a file
 * in `src/orders/api/` may import `src/orders/api/`, but not `src/stock/api/`.
 */
const feature = `^src/(${FEATURES.join("|")})/`;
/**
 * The same match without a capture, for rules that treat the features alike and need no `$1`.
 */
const anyFeature = `^src/(?:${FEATURES.join("|")})/`;
const rules = `${anyFeature}rules/`;
/**
 * Exempts test files from each rule below that names it; `no-cycles` does not, so tests still
 * count towards cycles.
 */
const tests = ["\\.test\\.tsx?$"];

/** Files under `from` may import, of `src/`, only what `allowed` matches. */
const only = (name, from, allowed) => ({
  name,
  severity: "error",
  from: { path: from, pathNot: tests },
  to: { path: "^src/", pathNot: allowed },
});

// The `data` rules come from the order of `FEATURES`: `stock`, at index 2, gets `slice(0, 3)` and
// so may reach the data of `identity`, `catalog` and itself, but not of `orders`. Moving a name in
// that list changes what is allowed. Each of them opens only the feature's own `api/`, while the
// `rules/` of all features are open to it.
module.exports = {
  forbidden: [
    { name: "no-cycles", severity: "error", from: {}, to: { circular: true } },
    {
      name: "shipped-code-never-imports-dev",
      severity: "error",
      from: { path: "^src/", pathNot: tests },
      to: { path: "^(dev|e2e|bench)/" },
    },
    {
      name: "page-never-imports-host",
      severity: "error",
      from: { path: "^src/", pathNot: ["^src/host/", ...tests] },
      to: { path: "^src/host/" },
    },
    {
      name: "page-never-imports-node",
      severity: "error",
      from: { path: "^src/", pathNot: ["^src/host/", ...tests] },
      to: { dependencyTypes: ["core"] },
    },
    only("host", "^src/host/", ["^src/(host|bridge|lib)/"]),
    only("bridge", "^src/bridge/", ["^src/(bridge|lib)/"]),
    only("lib", "^src/lib/", ["^src/lib/"]),
    only("store", "^src/store/", ["^src/(store|bridge|lib)/"]),
    only("ui", "^src/ui/", ["^src/(ui|store|bridge|lib)/"]),
    only("features", anyFeature, ["^src/(ui|store|bridge|lib)/", anyFeature]),
    only("frame", "^src/frame/", ["^src/(frame|ui|store|bridge|lib)/", anyFeature]),
    only("rules", rules, ["^src/lib/", "^src/store/rules/", rules]),
    only("api", `${feature}api/`, ["^src/(store|lib)/", "^src/$1/api/", rules]),
    ...FEATURES.map((name, index) =>
      only(`${name}-data`, `^src/${name}/data/`, [
        "^src/(store|bridge|lib)/",
        `^src/${name}/api/`,
        `^src/(${FEATURES.slice(0, index + 1).join("|")})/data/`,
        rules,
      ]),
    ),
  ],
  options: {
    parser: "swc",
    doNotFollow: { path: "node_modules" },
    enhancedResolveOptions: { exportsFields: ["exports"], conditionNames: ["import", "default"] },
  },
};
