/** A drawn face, so that the sample organisation has people and not letters. */
export interface Looks {
  ground: string;
  shirt: string;
  hair: keyof typeof HAIR;
  colour: string;
  skin?: string;
  glasses?: boolean;
}

/** Hair behind the head and before it, in the current colour. */
const HAIR = {
  short: [
    '',
    'M29 44C26 25 36 15 50 15c13 0 20 10 17 29-2-7-4-11-8-14-8 3-19 3-25 1-3 4-4 8-5 13z',
  ],
  parted: [
    '',
    'M29 45c-4-20 7-31 20-31 14 0 22 12 18 31-1-6-3-10-6-13-9 0-17-3-21-8-1 7-9 11-11 21z',
  ],
  curly: [
    '',
    'M30 42c-6-3-6-12 0-14 0-8 8-13 14-10 5-6 16-4 18 2 7 0 10 9 6 13 3 4 1 9-2 10-1-6-3-9-5-11-9 2-20 2-26-1-3 3-4 7-5 11z',
  ],
  bob: [
    'M25 62c-3-10-3-26 2-34 8-16 34-16 42 0 5 8 5 24 2 34-9 4-37 4-46 0z',
    'M30 43c-2-17 7-25 18-25s20 8 18 25c-3-6-5-10-7-12-8 2-18 1-23-2-2 5-4 9-6 14z',
  ],
  long: [
    'M22 82c1-16-1-40 5-53 8-17 34-17 42 0 6 13 4 37 5 53-12 4-40 4-52 0z',
    'M30 44c-2-17 6-26 18-26s20 9 18 26c-2-9-8-15-14-19-5 8-15 12-22 19z',
  ],
  bun: [
    'M48 3a9 9 0 1 1 0 18 9 9 0 0 1 0-18z',
    'M29 43c-2-17 8-27 19-27s21 10 19 27c-3-9-10-15-19-15s-16 6-19 15z',
  ],
  bald: ['', 'M30 42c-2-5-1-9 1-12-1 5 0 8-1 12zM66 42c2-5 1-9-1-12 1 5 0 8 1 12z'],
} as const;

const INK = '#3a3038';

/**
 * Builds the SVG as one string, painted from back to front: ground, hair behind, shirt, neck with
 * its shadow, head, front hair, eyes, mouth and then glasses. SVG has no depth but the order of
 * its elements, so moving one covers or uncovers its neighbours.
 */
export function portrait(looks: Looks): string {
  const { ground, shirt, colour, skin = '#f3cdb0' } = looks;
  // The pair is in painting order; swapped, the front hair would vanish under the head.
  const [behind, front] = HAIR[looks.hair];
  // The lenses span x 36 to 46 and x 50 to 60, and the bridge starts at 46 and is 4 long, so it
  // just fills the gap.
  const glasses = `<g fill="none" stroke="${INK}" stroke-width="1.5"><circle cx="41" cy="43" r="5"/><circle cx="55" cy="43" r="5"/><path d="M46 43h4"/></g>`;
  // The view shows x 8 to 88 and y 2 to 82 of a drawing that is 96 by 96, enlarged 2.5 times to
  // 200 pixels. The shirt runs down to 96 so that the lower edge cuts it and no ground shows
  // beneath.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="8 2 80 80" width="200" height="200">
<rect width="96" height="96" fill="${ground}"/>
<path fill="${colour}" d="${behind}"/>
<path fill="${shirt}" d="M10 96c0-19 16-27 38-27s38 8 38 27z"/>
<path fill="${skin}" d="M40 56h16v13c0 9-16 9-16 0z"/>
<path fill="#000" opacity=".09" d="M40 60c5 5 11 5 16 0v4c-5 4-11 4-16 0z"/>
<ellipse cx="48" cy="42" rx="17.5" ry="20" fill="${skin}"/>
<path fill="${colour}" d="${front}"/>
<g fill="${INK}"><circle cx="41.5" cy="43.5" r="1.7"/><circle cx="54.5" cy="43.5" r="1.7"/></g>
<path fill="none" stroke="${INK}" stroke-width="1.6" stroke-linecap="round" d="M43 52c3 3 7 3 10 0"/>
${looks.glasses ? glasses : ''}</svg>`;
}
