import type { AppRecord } from '../types';
import { type Rec, shortText, text } from '../values/read';

/** An app that talks in a conversation of its own. */
export function appInfoFormat(app: Rec): AppRecord {
  return {
    id: text(app.app_id) ?? '',
    key: text(app.app_key),
    createTime: text(app.create_at),
    avatar: text(app.logo_media_id),
    url: text(app.logo_url),
    type: text(app.type),
    name: shortText(app.name),
    channel_apps: app.channel_apps,
    channel_config: app.channel_config,
    extendType: text(app.extend_type),
    menuConfig: app.menu_config,
  };
}
