/*
 * Puts the sample applications into a world, each with a logo made from a colour and one SVG path.
 * The ids are constants because other modules address the same apps, and the table below uses them
 * too. For each entry addApps stores the picture first, since the app's record refers to it by the
 * file's id.
 */
import type { App } from '../apps';
import type { World } from '../world';

export const APPROVAL = '2001';
export const CALENDAR = '2002';
export const TASKS = '2003';
export const COMPANY_NEWS = '2004';
export const ROOMS = '2005';
export const API_EXAMPLES = '2006';
export const TASK_FEEDS = [
  { id: '2101', name: '费用报销' },
  { id: '2102', name: 'IT 服务台' },
];

/**
 * The optional fields are picked from App and so keep its types. Colour and drawing serve the logo
 * alone. The drawing is path data for a field of 20 by 20, which logo moves by 10 each way to
 * centre it in the square of 40.
 */
interface Drawn
  extends Partial<
    Pick<App, 'extendType' | 'pinned' | 'feeds' | 'menus' | 'isElsewhere' | 'folder'>
  > {
  id: string;
  name: string;
  description: string;
  category: string;
  page: string;
  colour: string;
  drawing: string;
}

/** White drawing on a coloured square, 20 units wide. */
const logo = (colour: string, drawing: string) =>
  Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40" width="200" height="200">
<rect width="40" height="40" rx="8" fill="${colour}"/>
<path transform="translate(10 10)" fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" d="${drawing}"/></svg>`);

const APPS: Drawn[] = [
  {
    id: APPROVAL,
    name: '审批助手',
    description: '请假、差旅与报销',
    category: '办公',
    page: 'workbench/approval',
    colour: '#2c6bd6',
    drawing: 'M4 2h12v16H4zM7 7h6M7 13l2 2 4-4',
    menus: [
      { title: '发起审批', page: 'workbench/approval' },
      {
        title: '更多',
        entries: [
          { title: '我的申请', page: 'workbench/approval' },
          { title: '报销制度', page: 'workbench/news' },
        ],
      },
    ],
  },
  {
    id: CALENDAR,
    name: 'Calendar',
    description: '会议与日程',
    category: '办公',
    page: 'workbench/calendar',
    colour: '#2f9a86',
    drawing: 'M2 4h16v14H2zM2 9h16M6 1v4M14 1v4M6 13h3',
  },
  {
    id: TASKS,
    name: '待办中心',
    description: '各个系统的待办',
    category: '办公',
    page: 'workbench/approval',
    colour: '#8a6fd6',
    drawing: 'M3 4l2 2 3-3M3 10l2 2 3-3M3 16l2 2 3-3M11 5h7M11 11h7M11 17h7',
    pinned: false,
    feeds: TASK_FEEDS,
  },
  {
    id: COMPANY_NEWS,
    name: '企业资讯',
    description: '公司里的新闻，每周一汇总',
    category: '人事行政',
    page: 'workbench/news',
    colour: '#e0705c',
    drawing: 'M3 3h14v14H3zM6 7h8M6 10h8M6 13h4',
    extendType: '1',
    pinned: false,
  },
  {
    id: ROOMS,
    name: '会议室',
    description: '查找和预订会议室',
    category: '人事行政',
    page: 'workbench/calendar',
    colour: '#2c6bd6',
    drawing: 'M3 17V4h9v13M1 17h18M12 7h4v10M9 10v1',
    extendType: '4',
    folder: 'rooms',
    pinned: false,
  },
  {
    id: API_EXAMPLES,
    name: '接口示例',
    description: '应用能向客户端要的一切',
    category: '信息技术',
    page: 'workbench/api',
    colour: '#5d6878',
    drawing: 'M7 5l-5 5 5 5M13 5l5 5-5 5',
    isElsewhere: true,
    pinned: false,
  },
  {
    id: '2007',
    name: '扫码签到',
    description: '用手机扫一扫',
    category: '人事行政',
    page: '',
    colour: '#1e8449',
    drawing: 'M3 7V3h4M13 3h4v4M17 13v4h-4M7 17H3v-4M3 10h14',
    pinned: false,
  },
];

export function addApps(world: World): void {
  for (const { colour, drawing, ...app } of APPS) {
    const picture = logo(colour, drawing);
    // The first argument follows the pattern logo-2001, and the examples of the API page name a
    // fid of that form, so both have to change together.
    const { fid } = world.files.addMade(
      `logo-${app.id}`,
      `${app.id}.svg`,
      'image/svg+xml',
      picture,
    );
    // The defaults stand before the spread so that an entry can override them: the calendar names
    // no pinned and gets true, while the task app keeps its false.
    world.apps.set(app.id, { pinned: true, extendType: '0', ...app, logo: fid });
  }
}
