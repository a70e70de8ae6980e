import { DEFAULT_LOYALTY_PROGRAM } from "#src/customers/rules/engagement/loyalty.ts";

const { spendAmountPerPoint, redemptionValuePerPoint, minRedeemPoints } = DEFAULT_LOYALTY_PROGRAM;

/** Holds for the program that a device makes for itself, for as long as nobody edits it and it stays unsent. */
export const IS_LOYALTY_SEED = `(
  sync_status <> 'synced' AND name = 'Programa base' AND active = 1
  AND spend_amount_per_point = ${spendAmountPerPoint}
  AND redemption_value_per_point = ${redemptionValuePerPoint}
  AND min_redeem_points = ${minRedeemPoints}
)`;

/** Holds once a pull has read to the end, and so all of the past. */
export const HAS_READ_HISTORY =
  "EXISTS (SELECT 1 FROM sync_pull_cursors WHERE scope = 'operational' AND since IS NOT NULL)";

/**
 * Sent at once, the seed would overwrite the restaurant's own program on every device. Only a pull that
 * has read to the end shows that there is none.
 */
export const IS_PREMATURE_LOYALTY_SEED = `(
  ${IS_LOYALTY_SEED}
  AND NOT ${HAS_READ_HISTORY}
)`;
