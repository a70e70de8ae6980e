/**
 * Describes the choices offered around a product: modifier groups with their modifiers, combo
 * groups with their options, and rules that suggest one product when another is sold. Modifiers
 * can use ingredients, just as a recipe does, so a choice can affect stock as well as price.
 * Deletion runs downward from product to group to choice, and RESTRICT stops it where a choice is
 * still referenced by an order line.
 */
export const tables = `
CREATE TABLE IF NOT EXISTS modifier_groups (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  menu_item_id TEXT NOT NULL,
  category_id TEXT,
  name TEXT NOT NULL,
  min_selected INTEGER NOT NULL,
  max_selected INTEGER NOT NULL,
  sort_order INTEGER NOT NULL,
  active INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (menu_item_id) REFERENCES menu_items(id) ON DELETE CASCADE,
  FOREIGN KEY (category_id) REFERENCES menu_categories(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS modifiers (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  modifier_group_id TEXT NOT NULL,
  name TEXT NOT NULL,
  price_delta INTEGER NOT NULL,
  active INTEGER NOT NULL,
  sort_order INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (modifier_group_id) REFERENCES modifier_groups(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS modifier_ingredients (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  modifier_id TEXT NOT NULL,
  ingredient_id TEXT NOT NULL,
  quantity REAL NOT NULL,
  unit TEXT NOT NULL,
  unit_cost INTEGER NOT NULL,
  sort_order INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (modifier_id) REFERENCES modifiers(id) ON DELETE CASCADE,
  FOREIGN KEY (ingredient_id) REFERENCES ingredients(id) ON DELETE RESTRICT
);

CREATE TABLE IF NOT EXISTS menu_combo_groups (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  combo_menu_item_id TEXT NOT NULL,
  name TEXT NOT NULL,
  min_selected INTEGER NOT NULL,
  max_selected INTEGER NOT NULL,
  sort_order INTEGER NOT NULL,
  active INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (combo_menu_item_id) REFERENCES menu_items(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS menu_combo_options (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  combo_group_id TEXT NOT NULL,
  menu_item_id TEXT NOT NULL,
  included_quantity INTEGER NOT NULL DEFAULT 1,
  extra_price INTEGER NOT NULL DEFAULT 0,
  active INTEGER NOT NULL,
  sort_order INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (combo_group_id) REFERENCES menu_combo_groups(id) ON DELETE CASCADE,
  FOREIGN KEY (menu_item_id) REFERENCES menu_items(id) ON DELETE RESTRICT
);

CREATE TABLE IF NOT EXISTS sales_opportunity_rules (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  trigger_menu_item_id TEXT NOT NULL,
  suggested_menu_item_id TEXT NOT NULL,
  estimated_uplift_amount INTEGER NOT NULL,
  active INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (trigger_menu_item_id) REFERENCES menu_items(id) ON DELETE CASCADE,
  FOREIGN KEY (suggested_menu_item_id) REFERENCES menu_items(id) ON DELETE CASCADE
);
`;

/**
 * Indexes that end in sort_order let the children of one parent be read in display order without a
 * separate sort. Those on ingredient_id and on the option's menu_item_id serve the opposite
 * direction: deleting an ingredient or a product has to look for rows that still use it, and
 * without them that check would scan the whole table.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_modifier_groups_item ON modifier_groups (menu_item_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_modifier_groups_category ON modifier_groups (category_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_modifiers_group ON modifiers (modifier_group_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_modifier_ingredients_modifier
  ON modifier_ingredients (modifier_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_modifier_ingredients_ingredient ON modifier_ingredients (ingredient_id);
CREATE INDEX IF NOT EXISTS idx_menu_combo_groups_item ON menu_combo_groups (combo_menu_item_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_menu_combo_options_group ON menu_combo_options (combo_group_id, sort_order);
CREATE INDEX IF NOT EXISTS idx_menu_combo_options_item ON menu_combo_options (menu_item_id);
CREATE INDEX IF NOT EXISTS idx_sales_opportunity_rules_branch ON sales_opportunity_rules (branch_id, active);
`;
