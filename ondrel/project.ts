/**
 * Holds two fixed routes, typed as their exact literal texts.
 */
export const project = {
  BROWSEHAPPY_HTML_ROUTE: 'fed/web-cdn/html/browsehappy/1.0.0/browsehappy.html',
  PC_MANAGEMENT_ROUTE: 'pc-management',
} as const;
