import { getText } from '../../shared/lang';
import { kinds } from '../../shared/messages';

export const PICTURES = [kinds.image.type, kinds.mixed.type].join();
export const FILES = kinds.file.type;

export interface TypeFilter {
  title: string;
  /** Type codes as a search takes them; null for all types. */
  value: string | null;
}

/** What the messages of a conversation can be narrowed down to. */
export function typeFilters(isGroup: boolean): TypeFilter[] {
  const filters = [
    { title: getText('records.types.all', '全部'), value: null },
    { title: getText('records.types.file', '文件'), value: FILES },
    { title: getText('records.types.image', '图片'), value: PICTURES },
    { title: getText('records.types.video', '视频'), value: kinds.video.type },
    { title: getText('records.types.voice', '语音'), value: kinds.voice.type },
    { title: getText('records.types.link', '链接'), value: kinds.link.type },
    { title: getText('records.types.location', '位置'), value: kinds.location.type },
    { title: getText('records.types.miniApp', '小程序'), value: kinds.miniApp.type },
    { title: getText('records.types.record', '聊天记录'), value: kinds.mergedRecord.type },
  ];
  const notice = { title: getText('records.types.notice', '公告'), value: kinds.appCard.type };
  return isGroup ? [...filters, notice] : filters;
}
