export const placementConfig = [
  'bottomLeft',
  'bottomCenter',
  'bottomRight',
  'bottomLeftEdge',
  'bottomRightEdge',
  'topLeft',
  'topCenter',
  'topRight',
  'topLeftEdge',
  'topRightEdge',
  'mouse',
] as const;

export type Placement = (typeof placementConfig)[number];
