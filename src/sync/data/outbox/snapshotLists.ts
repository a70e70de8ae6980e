/** The lists of a workspace snapshot, in order. Growing histories are capped to their newest rows. */
export const SNAPSHOT_LISTS: Record<string, string> = {
  branches: `
    SELECT id, organization_id, name, address, timezone
    FROM branches WHERE deleted_at IS NULL ORDER BY created_at`,
  users: `
    SELECT id, organization_id, display_name, role, pin_enabled, status, blocked_at, blocked_reason
    FROM users ORDER BY created_at`,
  devices: `
    SELECT id, organization_id, device_id, branch_id, name, type, platform, status, blocked_at,
      blocked_reason, updated_at
    FROM device_settings ORDER BY updated_at DESC`,
  userBranchAccess: `
    SELECT organization_id, user_id, branch_id
    FROM user_branch_access ORDER BY user_id, branch_id`,
  userPreparationAreaAccess: `
    SELECT organization_id, user_id, preparation_area_id
    FROM user_preparation_area_access ORDER BY user_id, preparation_area_id`,
  rooms: "SELECT id, organization_id, branch_id, name, sort_order FROM rooms ORDER BY sort_order",
  tables: `
    SELECT id, organization_id, branch_id, room_id, number, seats, status, layout_x, layout_y, shape
    FROM dining_tables ORDER BY number`,
  preparationAreas: `
    SELECT id, organization_id, branch_id, name, sort_order, active
    FROM preparation_areas ORDER BY sort_order, name`,
  menuCategories: `
    SELECT id, organization_id, branch_id, name, sort_order
    FROM menu_categories ORDER BY sort_order`,
  menuItems: `
    SELECT id, organization_id, branch_id, category_id, name, kitchen_name, customer_name, public_name,
      price, station, COALESCE(requires_preparation, 1) AS requires_preparation,
      COALESCE(show_on_sales_ticket, 1) AS show_on_sales_ticket, preparation_area_id, default_course,
      prep_time_minutes, active
    FROM menu_items ORDER BY name`,
  menuItemDetails: `
    SELECT menu_item_id, organization_id, branch_id, description
    FROM menu_item_details ORDER BY menu_item_id`,
  cashRegisters: `
    SELECT id, organization_id, branch_id, name, status
    FROM cash_registers WHERE status <> 'disabled' ORDER BY name`,
  printers: `
    SELECT id, organization_id, branch_id, name, station, preparation_area_id, connection, address
    FROM printers ORDER BY name`,
  ingredients: `
    SELECT id, organization_id, branch_id, name, unit, default_cost, stock_quantity, min_stock_quantity,
      track_stock, active
    FROM ingredients ORDER BY branch_id, name`,
  allergens: "SELECT id, organization_id, name FROM allergens ORDER BY name",
  ingredientAllergens: `
    SELECT ingredient_id, allergen_id
    FROM ingredient_allergens ORDER BY ingredient_id, allergen_id`,
  menuItemIngredients: `
    SELECT menu_item_id, ingredient_id, quantity, unit, unit_cost, sort_order
    FROM menu_item_ingredients ORDER BY menu_item_id, sort_order`,
  menuItemAllergens: `
    SELECT menu_item_id, allergen_id, source
    FROM menu_item_allergens ORDER BY menu_item_id, allergen_id`,
  modifierGroups: `
    SELECT id, organization_id, branch_id, menu_item_id, category_id, name, min_selected, max_selected,
      sort_order, active
    FROM modifier_groups ORDER BY branch_id, sort_order, name`,
  modifiers: `
    SELECT id, organization_id, branch_id, modifier_group_id, name, price_delta, active, sort_order
    FROM modifiers ORDER BY modifier_group_id, sort_order`,
  modifierIngredients: `
    SELECT id, organization_id, branch_id, modifier_id, ingredient_id, quantity, unit, unit_cost,
      sort_order, created_at
    FROM modifier_ingredients ORDER BY modifier_id, sort_order`,
  comboGroups: `
    SELECT id, organization_id, branch_id, combo_menu_item_id, name, min_selected, max_selected, sort_order,
      active
    FROM menu_combo_groups ORDER BY branch_id, combo_menu_item_id, sort_order, name`,
  comboOptions: `
    SELECT id, organization_id, branch_id, combo_group_id, menu_item_id, included_quantity, extra_price,
      active, sort_order
    FROM menu_combo_options ORDER BY combo_group_id, sort_order`,
  inventoryMovements: `
    SELECT id, organization_id, branch_id, ingredient_id, order_id, order_line_id, type, quantity_delta,
      unit, unit_cost, reason, created_at, sync_status
    FROM inventory_movements ORDER BY created_at DESC LIMIT 1000`,
  customers: `
    SELECT id, organization_id, branch_id, name, phone, email, address, notes, birthday, active, created_at,
      updated_at, sync_status
    FROM customers ORDER BY active DESC, name`,
  suppliers: `
    SELECT id, organization_id, name, contact_name, phone, email, notes, active, created_at, updated_at,
      sync_status
    FROM suppliers ORDER BY active DESC, name`,
  supplierPurchases: `
    SELECT id, organization_id, branch_id, supplier_id, total_amount, status, notes, purchased_at,
      created_at, sync_status
    FROM supplier_purchases ORDER BY purchased_at DESC LIMIT 1000`,
  supplierPurchaseLines: `
    SELECT id, organization_id, branch_id, purchase_id, ingredient_id, quantity, unit, unit_cost,
      total_amount, created_at
    FROM supplier_purchase_lines ORDER BY created_at DESC LIMIT 1000`,
  expenses: `
    SELECT id, organization_id, branch_id, supplier_id, category, amount, tax_amount, payment_method,
      description, receipt_uri, spent_at, created_by_user_id, created_at, sync_status
    FROM expenses ORDER BY spent_at DESC LIMIT 1000`,
  deliveryDetails: `
    SELECT order_id, organization_id, branch_id, customer_id, customer_name, phone, address,
      delivery_status, driver_user_id, notes, promised_at, delivered_at, sync_status
    FROM order_delivery_details ORDER BY order_id`,
  loyaltyPrograms: `
    SELECT id, organization_id, name, spend_amount_per_point, redemption_value_per_point, min_redeem_points,
      active, updated_at, sync_status
    FROM loyalty_programs ORDER BY updated_at DESC`,
  customerLoyaltyAccounts: `
    SELECT customer_id, organization_id, points_balance, lifetime_points, updated_at, sync_status
    FROM customer_loyalty_accounts ORDER BY updated_at DESC`,
  loyaltyLedger: `
    SELECT id, organization_id, branch_id, customer_id, order_id, type, points_delta, amount_basis, reason,
      created_at, sync_status
    FROM loyalty_ledger ORDER BY created_at DESC LIMIT 1000`,
  giftCards: `
    SELECT id, organization_id, branch_id, customer_id, code, initial_balance, current_balance, status,
      expires_at, notes, issued_at, sync_status
    FROM gift_cards ORDER BY issued_at DESC`,
  giftCardMovements: `
    SELECT id, organization_id, branch_id, gift_card_id, order_id, payment_id, type, amount, balance_after,
      reason, created_by_user_id, created_at, sync_status
    FROM gift_card_movements ORDER BY created_at DESC LIMIT 1000`,
  promotions: `
    SELECT id, organization_id, branch_id, name, type, value, starts_at, ends_at, active,
      requires_authorization, created_at, updated_at, sync_status
    FROM promotions ORDER BY updated_at DESC`,
  promotionRedemptions: `
    SELECT id, organization_id, branch_id, promotion_id, order_id, discount_amount, created_by_user_id,
      created_at, sync_status
    FROM promotion_redemptions ORDER BY created_at DESC LIMIT 1000`,
  customerMarketingConsents: `
    SELECT customer_id, organization_id, email_opt_in, sms_opt_in, whatsapp_opt_in, source, updated_at,
      sync_status
    FROM customer_marketing_consents ORDER BY updated_at DESC`,
  customerTags: `
    SELECT id, organization_id, customer_id, tag, created_at, sync_status
    FROM customer_tags ORDER BY customer_id, tag`,
  engagementCampaigns: `
    SELECT id, organization_id, branch_id, promotion_id, name, channel, segment_id, message_template,
      provider, status, scheduled_at, launched_at, created_by_user_id, created_at, updated_at, sync_status
    FROM engagement_campaigns ORDER BY updated_at DESC LIMIT 1000`,
  engagementCampaignRecipients: `
    SELECT id, organization_id, branch_id, campaign_id, customer_id, channel, destination, consent_snapshot,
      status, provider_message_id, sent_at, delivered_at, redeemed_at, redeemed_order_id,
      attributed_sale_amount, last_error, created_at, updated_at, sync_status
    FROM engagement_campaign_recipients ORDER BY updated_at DESC LIMIT 2000`,
  tableQrCodes: `
    SELECT id, organization_id, branch_id, table_id, code, url, active, generated_at, sync_status
    FROM table_qr_codes ORDER BY generated_at DESC`,
};
