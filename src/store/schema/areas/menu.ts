/**
 * Models the catalogue of a branch: categories hold products, products have recipes made of
 * ingredients, and allergens attach to both. Deleting a category deletes its products and, through
 * them, their details, recipes and allergen rows. Ingredients work the other way: one that a
 * recipe uses cannot be deleted until the recipe lets go of it. Allergens belong to the
 * organization and are shared by its branches, while ingredients and products belong to one
 * branch.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS menu_categories (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  name TEXT NOT NULL,
  sort_order INTEGER NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);

-- Prices include tax. A blank kitchen, customer or public name falls back to name. The sizes of one
-- product are separate rows that share a variant_group_id.
CREATE TABLE IF NOT EXISTS menu_items (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  category_id TEXT NOT NULL,
  name TEXT NOT NULL,
  kitchen_name TEXT NOT NULL DEFAULT '',
  customer_name TEXT NOT NULL DEFAULT '',
  public_name TEXT NOT NULL DEFAULT '',
  price INTEGER NOT NULL,
  station TEXT NOT NULL,
  show_on_sales_ticket INTEGER NOT NULL DEFAULT 1,
  requires_preparation INTEGER NOT NULL DEFAULT 1,
  preparation_area_id TEXT,
  default_course TEXT NOT NULL DEFAULT 'main'
    CHECK (default_course IN ('beverage', 'appetizer', 'main', 'dessert', 'other')),
  prep_time_minutes INTEGER NOT NULL DEFAULT 12 CHECK (prep_time_minutes > 0),
  active INTEGER NOT NULL,
  sort_order INTEGER NOT NULL DEFAULT 0,
  variant_group_id TEXT,
  variant_label TEXT NOT NULL DEFAULT '',
  variant_sort_order INTEGER NOT NULL DEFAULT 0,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (category_id) REFERENCES menu_categories(id) ON DELETE CASCADE,
  FOREIGN KEY (preparation_area_id) REFERENCES preparation_areas(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS menu_item_details (
  menu_item_id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  description TEXT NOT NULL,
  internal_notes TEXT NOT NULL,
  barcode TEXT NOT NULL,
  estimated_cost INTEGER NOT NULL,
  tax_rate_bps INTEGER NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (menu_item_id) REFERENCES menu_items(id) ON DELETE CASCADE,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS ingredients (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  name TEXT NOT NULL,
  unit TEXT NOT NULL,
  default_cost INTEGER NOT NULL,
  stock_quantity REAL NOT NULL DEFAULT 0,
  min_stock_quantity REAL NOT NULL DEFAULT 0,
  track_stock INTEGER NOT NULL DEFAULT 1,
  active INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS allergens (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  name TEXT NOT NULL,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS ingredient_allergens (
  ingredient_id TEXT NOT NULL,
  allergen_id TEXT NOT NULL,
  PRIMARY KEY (ingredient_id, allergen_id),
  FOREIGN KEY (ingredient_id) REFERENCES ingredients(id) ON DELETE CASCADE,
  FOREIGN KEY (allergen_id) REFERENCES allergens(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS menu_item_ingredients (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  menu_item_id TEXT NOT NULL,
  ingredient_id TEXT NOT NULL,
  quantity REAL NOT NULL,
  unit TEXT NOT NULL,
  unit_cost INTEGER NOT NULL,
  sort_order INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (menu_item_id) REFERENCES menu_items(id) ON DELETE CASCADE,
  FOREIGN KEY (ingredient_id) REFERENCES ingredients(id) ON DELETE RESTRICT
);

-- The source is 'manual' or 'recipe'; a product may hold one allergen from both.
CREATE TABLE IF NOT EXISTS menu_item_allergens (
  menu_item_id TEXT NOT NULL,
  allergen_id TEXT NOT NULL,
  source TEXT NOT NULL,
  PRIMARY KEY (menu_item_id, allergen_id, source),
  FOREIGN KEY (menu_item_id) REFERENCES menu_items(id) ON DELETE CASCADE,
  FOREIGN KEY (allergen_id) REFERENCES allergens(id) ON DELETE CASCADE
);
`;

/**
 * The variant index groups the sizes of a product within a branch and gives them in
 * variant_sort_order. The two allergen link tables have primary keys that start with the
 * ingredient or the product, so the reverse question, what contains a given allergen, needs an
 * index on allergen_id.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_menu_categories_branch ON menu_categories (branch_id);
CREATE INDEX IF NOT EXISTS idx_menu_items_branch ON menu_items (branch_id);
CREATE INDEX IF NOT EXISTS idx_menu_items_variant_group
  ON menu_items (branch_id, variant_group_id, variant_sort_order);
CREATE INDEX IF NOT EXISTS idx_menu_item_details_branch ON menu_item_details (branch_id);
CREATE INDEX IF NOT EXISTS idx_ingredients_branch ON ingredients (branch_id, active, name);
CREATE INDEX IF NOT EXISTS idx_allergens_organization ON allergens (organization_id, name);
CREATE INDEX IF NOT EXISTS idx_ingredient_allergens_allergen ON ingredient_allergens (allergen_id);
CREATE INDEX IF NOT EXISTS idx_menu_item_ingredients_item ON menu_item_ingredients (menu_item_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_menu_item_allergens_allergen ON menu_item_allergens (allergen_id);
`;
