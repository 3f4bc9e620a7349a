/** What the organisation sets for its members, as far as the client reads it. */
export interface CompanyConfig {
  fold_conf?: {
    switch?: string | number;
    white_list?: string[];
    oa_channel?: { name?: string; logo_media_id?: string };
  };
  switch_conf?: { emoji_reaction?: unknown };
  corp_conf?: { water_mark?: string | number; water_mark_conf?: { blind?: string } };
}
