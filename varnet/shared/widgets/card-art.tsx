/** Behind the picture of a card: two people, drawn so that their outlines are in nobody's way. */
export const CardArt = () => (
  <svg
    className="personal-art"
    viewBox="0 0 296 64"
    preserveAspectRatio="xMaxYMid slice"
    aria-hidden="true"
  >
    <path d="M168 128V34a46 46 0 1 1 26 41.500V128Zm46-72a22 22 0 1 0 0-44 22 22 0 0 0 0 44Z" />
    <circle cx="268" cy="-2" r="11" />
  </svg>
);
