interface AnalyticsEntry {
  e: string;
  ea: Record<string, never>;
  ua: Record<string, never>;
}

const entry = (e: string): AnalyticsEntry => ({ e, ea: {}, ua: {} });

const mail = () => ({
  workportal: { shotcut: entry('wteeevs'), more: entry('wteeevc') },
  appcenter: entry('aceee'),
});

export const analytics = {
  /** Event codes by app id, area of the client and place in it. */
  METADATA: {
    // Schedule
    '17660905607758': { workportal: { add: entry('wtcsvc'), shotcut: entry('wtesvs') } },
    // Tasks
    '4563402869': {
      app: { pulish: entry('tp'), addsub: entry('tast'), addlist: entry('cntvmtl') },
      workportal: { add: entry('dctvc'), shotcut: entry('wtemvs') },
      appcenter: entry('acet'),
    },
    // To-dos of all apps
    '17660905657022': { workportal: { shotcut: entry('wtetdvs'), more: entry('wtetdvc') } },
    // Mail
    '17660905607766': mail(),
    '17660905607825': mail(),
    // Notices
    '4563402963': { app: { add: entry('ca'), pulish: entry('pa') }, appcenter: entry('acea') },
  },
} as const;
