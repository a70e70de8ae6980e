/**
 * Holds what a restaurant uses to attract and reward customers: promotions and their use on
 * orders, marketing consent, tags, campaigns with their recipients, and QR codes for tables. A
 * campaign may point at a promotion, and each recipient row follows one message from queue to
 * delivery and, through redeemed_order_id, to the order it led to. Deleting a campaign deletes its
 * recipients, while deleting the redeemed order only clears the link and leaves
 * attributed_sale_amount in place.
 */
export const tables = `
-- The value is a percentage for 'percent_order' and cents for 'fixed_order'. No branch means every branch.
CREATE TABLE IF NOT EXISTS promotions (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  name TEXT NOT NULL,
  type TEXT NOT NULL CHECK (type IN ('percent_order', 'fixed_order')),
  value INTEGER NOT NULL,
  starts_at TEXT,
  ends_at TEXT,
  active INTEGER NOT NULL,
  requires_authorization INTEGER NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS promotion_redemptions (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  promotion_id TEXT NOT NULL,
  order_id TEXT NOT NULL,
  discount_amount INTEGER NOT NULL,
  created_by_user_id TEXT,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  UNIQUE (promotion_id, order_id),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (promotion_id) REFERENCES promotions(id) ON DELETE CASCADE,
  FOREIGN KEY (order_id) REFERENCES orders(id) ON DELETE CASCADE,
  FOREIGN KEY (created_by_user_id) REFERENCES users(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS customer_marketing_consents (
  customer_id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  email_opt_in INTEGER NOT NULL,
  sms_opt_in INTEGER NOT NULL,
  whatsapp_opt_in INTEGER NOT NULL,
  source TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE CASCADE,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS customer_tags (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  customer_id TEXT NOT NULL,
  tag TEXT NOT NULL,
  created_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  UNIQUE (customer_id, tag),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE CASCADE
);

CREATE TABLE IF NOT EXISTS engagement_campaigns (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  promotion_id TEXT,
  name TEXT NOT NULL,
  channel TEXT NOT NULL CHECK (channel IN ('whatsapp', 'sms', 'email')),
  segment_id TEXT NOT NULL,
  message_template TEXT NOT NULL,
  provider TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('draft', 'queued', 'sent', 'paused', 'completed')),
  scheduled_at TEXT,
  launched_at TEXT,
  created_by_user_id TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL,
  FOREIGN KEY (promotion_id) REFERENCES promotions(id) ON DELETE SET NULL,
  FOREIGN KEY (created_by_user_id) REFERENCES users(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS engagement_campaign_recipients (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT,
  campaign_id TEXT NOT NULL,
  customer_id TEXT NOT NULL,
  channel TEXT NOT NULL CHECK (channel IN ('whatsapp', 'sms', 'email')),
  destination TEXT NOT NULL,
  consent_snapshot TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('queued', 'sent', 'delivered', 'failed', 'redeemed')),
  provider_message_id TEXT,
  sent_at TEXT,
  delivered_at TEXT,
  redeemed_at TEXT,
  redeemed_order_id TEXT,
  attributed_sale_amount INTEGER NOT NULL DEFAULT 0,
  last_error TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE SET NULL,
  FOREIGN KEY (campaign_id) REFERENCES engagement_campaigns(id) ON DELETE CASCADE,
  FOREIGN KEY (customer_id) REFERENCES customers(id) ON DELETE CASCADE,
  FOREIGN KEY (redeemed_order_id) REFERENCES orders(id) ON DELETE SET NULL
);

CREATE TABLE IF NOT EXISTS table_qr_codes (
  id TEXT PRIMARY KEY NOT NULL,
  organization_id TEXT NOT NULL,
  branch_id TEXT NOT NULL,
  table_id TEXT NOT NULL,
  code TEXT NOT NULL,
  url TEXT NOT NULL,
  active INTEGER NOT NULL,
  generated_at TEXT NOT NULL,
  sync_status TEXT NOT NULL,
  UNIQUE (branch_id, table_id),
  UNIQUE (organization_id, code),
  FOREIGN KEY (organization_id) REFERENCES organizations(id) ON DELETE CASCADE,
  FOREIGN KEY (branch_id) REFERENCES branches(id) ON DELETE CASCADE,
  FOREIGN KEY (table_id) REFERENCES dining_tables(id) ON DELETE CASCADE
);
`;

/**
 * Tags are indexed both ways: by customer to list the tags of one person, and by organization and
 * tag to find everyone who shares one. Recipients are likewise reached from the campaign or from
 * the customer, each narrowed by status. In the promotions index, branch and active narrow the
 * search first; since starts_at and ends_at may be null, a query for current promotions must
 * accept null as well as compare dates.
 */
export const indexes = `
CREATE INDEX IF NOT EXISTS idx_promotions_branch ON promotions (branch_id, active, starts_at, ends_at);
CREATE INDEX IF NOT EXISTS idx_promotion_redemptions_order ON promotion_redemptions (order_id);
CREATE INDEX IF NOT EXISTS idx_customer_marketing_consents_customer
  ON customer_marketing_consents (customer_id);
CREATE INDEX IF NOT EXISTS idx_customer_tags_customer ON customer_tags (customer_id, tag);
CREATE INDEX IF NOT EXISTS idx_customer_tags_tag ON customer_tags (organization_id, tag);
CREATE INDEX IF NOT EXISTS idx_engagement_campaigns_status
  ON engagement_campaigns (organization_id, status, updated_at);
CREATE INDEX IF NOT EXISTS idx_engagement_campaign_recipients_campaign
  ON engagement_campaign_recipients (campaign_id, status);
CREATE INDEX IF NOT EXISTS idx_engagement_campaign_recipients_customer
  ON engagement_campaign_recipients (customer_id, status);
CREATE INDEX IF NOT EXISTS idx_table_qr_codes_table ON table_qr_codes (table_id, active);
`;
