/** From here on this process takes the time of day from `now`. */
export function setDate(now: () => number): void {
  globalThis.Date = new Proxy(Date, {
    construct: (RealDate, given) => Reflect.construct(RealDate, given.length === 0 ? [now()] : given),
    get: (RealDate, name) => (name === 'now' ? now : Reflect.get(RealDate, name)),
  });
}
