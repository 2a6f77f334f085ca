// On Android the system formats dates and numbers, which nothing here can show. This knows the day and the time in
// each zone, so that the register runs, and writes everything in one plain form.
(function () {
  const { zone, minutesAhead } = $android.facts;

  function DateTimeFormat(_locale, { timeZone = zone } = {}) {
    if (!Object.hasOwn(minutesAhead, timeZone)) throw new RangeError(`Invalid time zone: ${timeZone}`);
    const partsOf = (moment = Date.now()) =>
      new Date(Number(moment) + minutesAhead[timeZone] * 60_000).toISOString().match(/\d+/g);
    return {
      formatToParts(moment) {
        const values = partsOf(moment);
        return ['year', 'month', 'day', 'hour', 'minute', 'second'].map((type, at) => ({ type, value: values[at] }));
      },
      format(moment) {
        const [year, month, day, hour, minute] = partsOf(moment);
        return `${month}/${day}/${year} ${hour}:${minute}`;
      },
      resolvedOptions: () => ({ locale: 'en-US', timeZone }),
    };
  }

  function NumberFormat(_locale, { style, maximumFractionDigits, minimumFractionDigits } = {}) {
    const digits = maximumFractionDigits ?? minimumFractionDigits ?? (style === 'currency' ? 2 : 0);
    const sign = style === 'currency' ? '$' : '';
    const format = (value) => `${value < 0 ? '-' : ''}${sign}${Math.abs(value).toFixed(digits)}`;
    return { format };
  }

  const fold = (text) => String(text).toLowerCase();
  function Collator() {
    return { compare: (one, other) => fold(one).localeCompare(fold(other)) };
  }

  const getCanonicalLocales = (locale) => [].concat(locale);
  globalThis.Intl = { DateTimeFormat, NumberFormat, Collator, getCanonicalLocales };
})();
