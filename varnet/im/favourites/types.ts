import { getText } from '../../shared/lang';
import { kinds } from '../../shared/messages';

/** What the favourites can be narrowed down to. */
export const typesConf = () => [
  { type: '', name: getText('records.types.all', '全部') },
  { type: kinds.file.type, name: getText('records.types.file', '文件') },
  { type: kinds.image.type, name: getText('records.types.image', '图片') },
  { type: kinds.mixed.type, name: getText('mycollection.mixed', '图文') },
  { type: kinds.video.type, name: getText('records.types.video', '视频') },
  { type: kinds.voice.type, name: getText('records.types.voice', '语音') },
  { type: kinds.link.type, name: getText('records.types.link', '链接') },
  { type: kinds.location.type, name: getText('records.types.location', '位置') },
  { type: kinds.miniApp.type, name: getText('records.types.miniApp', '小程序') },
  { type: kinds.mergedRecord.type, name: getText('records.types.record', '聊天记录') },
];
