import * as read from "#src/lib/readers.ts";
import type { MarketingConsent } from "../rules/customerRecords.ts";
import { normalizeTags } from "../rules/inputText.ts";

// A customer's consents and tags, for a query over `customers c`, in the row of the customer itself.

export const MARKETING_PROFILE_JOIN =
  "LEFT JOIN customer_marketing_consents consent ON consent.customer_id = c.id";

export const MARKETING_PROFILE_COLUMNS = `
  consent.email_opt_in AS emailOptIn, consent.sms_opt_in AS smsOptIn, consent.whatsapp_opt_in AS whatsappOptIn,
  (SELECT json_group_array(tag ORDER BY rowid) FROM customer_tags WHERE customer_id = c.id) AS tagsJson`;

export interface MarketingProfileColumns {
  emailOptIn: number | null;
  smsOptIn: number | null;
  whatsappOptIn: number | null;
  tagsJson: string;
}

/** The row with `tags` and `consent` in place of those columns. */
export function withMarketingProfile<Row extends MarketingProfileColumns>(row: Row) {
  const { emailOptIn, smsOptIn, whatsappOptIn, tagsJson, ...customer } = row;
  const consent: MarketingConsent = {
    email: emailOptIn === 1,
    sms: smsOptIn === 1,
    whatsapp: whatsappOptIn === 1,
  };
  const tags = normalizeTags(read.list(String)(read.parseJson(tagsJson), "tags"));
  return { ...customer, tags, consent };
}
