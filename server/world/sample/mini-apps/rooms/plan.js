/** Which rooms there are, who has them when, and what the user has booked. */
import { call, say } from './client.js';

export const HOURS = [9, 10, 11, 12, 13, 14, 15, 16, 17];

const PROJECTOR = ['投影', 'Projector'];
const CAMERA = ['视频', 'Video'];
const BOARD = ['白板', 'Whiteboard'];
const PHONE = ['电话', 'Phone'];

/** Every day is like the other: hour -> what the room is taken for. */
export const ROOMS = [
  {
    id: '302',
    floor: 3,
    seats: 12,
    things: [PROJECTOR, CAMERA],
    taken: { 9: '周会', 10: '站会', 11: '需求评审', 12: '面试', 13: '面试', 15: '客户端评审' },
  },
  { id: '305', floor: 3, seats: 4, things: [BOARD], taken: { 10: '1:1', 14: 'Design sync' } },
  {
    id: '401',
    floor: 4,
    seats: 30,
    things: [PROJECTOR, BOARD],
    taken: {
      9: '新员工培训',
      10: '新员工培训',
      11: '新员工培训',
      16: '技术分享会',
      17: '技术分享会',
    },
  },
  { id: '408', floor: 4, seats: 2, things: [PHONE], taken: { 9: 'Call with Emma', 13: '电话会' } },
  {
    id: '501',
    floor: 5,
    seats: 8,
    things: [CAMERA, BOARD],
    taken: { 11: '预算', 14: '季度总结', 15: '季度总结', 17: 'Release call' },
  },
];

export const nameOf = ({ id }) => say(`${id} 会议室`, `Room ${id}`);

export const hour = (at) => `${String(at).padStart(2, '0')}:00`;

/** In the evening people look at tomorrow. */
export function shownDay(now = new Date()) {
  const isOver = now.getHours() > Math.max(...HOURS);
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + (isOver ? 1 : 0));
  const key = `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`;
  return { day, key, isToday: !isOver, hour: isOver ? 0 : now.getHours() };
}

export const bookingAt = (bookings, room, at) =>
  bookings.find((one) => one.room === room.id && one.hour === at);

/** The hours for which the room can still be had. */
export const freeHours = (room, bookings) =>
  HOURS.filter((at) => at >= shownDay().hour && !room.taken[at] && !bookingAt(bookings, room, at));

const KEY = 'bookings';

/** Of the day that is shown. */
export async function readBookings() {
  const { data } = await call('biz.util.getStorage', { key: KEY });
  const { key } = shownDay();
  return JSON.parse(data ?? '[]').filter(({ day }) => day === key);
}

export const keepBookings = (bookings) =>
  call('biz.util.setStorage', { key: KEY, data: JSON.stringify(bookings) });
