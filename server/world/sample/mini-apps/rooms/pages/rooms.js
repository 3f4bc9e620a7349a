/*
 * Lists the rooms as cards, each with a word on when it is free and a strip of its hours. The
 * heading is drawn at once, and the cards follow when the stored bookings have come. Each card
 * works out its free hours once and uses them for both the word and the strip. A press on it opens
 * the page of that room by its id.
 */
import { call, make, say } from '../client.js';
import {
  bookingAt,
  freeHours,
  HOURS,
  hour,
  nameOf,
  ROOMS,
  readBookings,
  shownDay,
} from '../plan.js';

function stateOf(free) {
  // Before opening, and when tomorrow is shown with hour 0, the first hour of the day counts as
  // now: at 7 it is 9.
  const now = Math.max(shownDay().hour, HOURS[0]);
  if (free.includes(now)) {
    let end = now + 1;
    // Walks on to the first hour that isn't free. With 16 and 17 free at 16 o'clock, end stops at
    // 18 and the text says "Free until 18:00".
    while (free.includes(end)) end += 1;
    return { isFree: true, text: say(`空闲到 ${hour(end)}`, `Free until ${hour(end)}`) };
  }
  // freeHours keeps the order of HOURS and leaves out what is past, so its first entry is the next
  // chance: [14, 16, 17] at 10 gives "Free from 14:00". An empty list means fully booked.
  const [next] = free;
  return next
    ? { isFree: false, text: say(`${hour(next)} 起空闲`, `Free from ${hour(next)}`) }
    : { isFree: false, text: say('今天已约满', 'Fully booked') };
}

const cell = (room, bookings, free, at) => {
  const kind = bookingAt(bookings, room, at) ? 'mine' : free.includes(at) ? 'free' : 'taken';
  return make('i', { className: kind });
};

function card(room, bookings) {
  const free = freeHours(room, bookings);
  const { isFree, text } = stateOf(free);
  const things = room.things.map((thing) => say(...thing));
  const where = say(
    `${room.floor} 楼 · ${room.seats} 人`,
    `Floor ${room.floor} · ${room.seats} seats`,
  );
  return make(
    'button',
    {
      className: 'room',
      onclick: () => call('biz.util.navigateTo', { url: `pages/room?id=${room.id}` }),
    },
    make('h2', {}, nameOf(room), make('span', { className: isFree ? 'free' : '' }, text)),
    make('small', {}, [where, ...things].join(' · ')),
    make('span', { className: 'day' }, ...HOURS.map((at) => cell(room, bookings, free, at))),
  );
}

export const page = {
  async draw(main) {
    // Reading starts before the heading is drawn and is awaited after it, so the heading doesn't
    // wait for the storage.
    const coming = readBookings();
    const { day, isToday } = shownDay();
    const date = day.toLocaleDateString(document.documentElement.lang, {
      month: 'long',
      day: 'numeric',
      weekday: 'long',
    });
    main.replaceChildren(
      make('small', {}, date),
      make(
        'h1',
        {},
        isToday ? say('今天的会议室', 'Rooms today') : say('明天的会议室', 'Rooms tomorrow'),
      ),
    );
    const bookings = await coming;
    main.append(
      make('div', { className: 'rooms' }, ...ROOMS.map((room) => card(room, bookings))),
      make(
        'p',
        { className: 'legend' },
        make('i', { className: 'free' }),
        say('空闲', 'Free'),
        make('i', { className: 'taken' }),
        say('已占用', 'Taken'),
        make('i', { className: 'mine' }),
        say('我的预订', 'Mine'),
      ),
    );
  },
  share: () => ({ title: say('找一间空闲的会议室', 'Find a free meeting room') }),
};
