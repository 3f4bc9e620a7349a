/** What the organisation sets for its members, as far as the client reads it. */
export interface CompanyConfig {
  /** Absent until the server has told the settings. */
  err_code?: unknown;
  fold_conf?: {
    switch?: string | number;
    white_list?: string[];
    oa_channel?: { name?: string; logo_media_id?: string };
  };
  switch_conf?: { emoji_reaction?: unknown };
  corp_conf?: {
    water_mark?: string | number;
    water_mark_conf?: { blind?: string };
    /** "1": files are not to lie on the members' machines. */
    data_no_landing?: string | number;
    /** "1": strong notices may go by SMS, and by a call, too; what these ways mean. */
    sms_notice?: string | number;
    call_notice?: string | number;
    notice_text?: string;
  };
  /** Most people of one meeting. */
  conference_conf?: { max_user?: string | number };
  /** Without it nothing is looked for in what the members write. */
  sensitive_conf?: SensitiveConf;
}

/** What happens to words that the organisation doesn't want. */
export interface SensitiveConf {
  /** "1": on. */
  sensitive_switch?: string;
  punishment_type?: string;
  punishment_conf?: { block_seconds?: string; trigger_seconds?: string; trigger_times?: string };
}
