/** The pages of the app, by the paths that its manifest names. */
import { bookings } from './pages/bookings.js';
import { calls } from './pages/calls.js';
import { room } from './pages/room.js';
import { rooms } from './pages/rooms.js';

document.head.append(
  Object.assign(document.createElement('link'), { rel: 'stylesheet', href: 'app.css' }),
);

export const pages = {
  'pages/rooms': rooms,
  'pages/room': room,
  'pages/bookings': bookings,
  'pages/calls': calls,
};
