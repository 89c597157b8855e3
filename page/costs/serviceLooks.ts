/** Each service has a colour that marks it everywhere on the page, always beside its name. */
export const serviceLooks = {
  accent: { tile: 'bg-accent/12 text-accent', ink: 'text-accent', fill: 'bg-accent' },
  cloudflare: { tile: 'bg-orange/12 text-orange', ink: 'text-orange', fill: 'bg-orange' },
  google: { tile: 'bg-info/12 text-info', ink: 'text-info', fill: 'bg-info' },
  github: { tile: 'bg-violet/12 text-violet', ink: 'text-violet', fill: 'bg-violet' },
  ai: { tile: 'bg-cyan/12 text-cyan', ink: 'text-cyan', fill: 'bg-cyan' },
};
export type ServiceTone = keyof typeof serviceLooks;
