type Moment = number | string | Date | null | undefined;

const DATE = new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric', year: 'numeric' });
const TIME = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });

/** A moment that is missing or can't be read gives the empty text. */
const writtenBy = (format: Intl.DateTimeFormat) => (moment: Moment) => {
  const date = new Date(moment ?? NaN);
  return Number.isNaN(date.getTime()) ? '' : format.format(date);
};

export const dateText = writtenBy(DATE);
export const timeText = writtenBy(TIME);
export const dateAndTimeText = (moment: Moment): string => `${dateText(moment)} ${timeText(moment)}`.trim();
