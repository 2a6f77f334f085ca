import { twoDigits } from '@brivel/core/values';

export const CATEGORY_AVAILABILITY_ALL_DAY = { openingHour: '12:00 AM', closingHour: '11:59 PM' } as const;

/** Every half hour of the day, then its last minute. */
export const CATEGORY_AVAILABILITY_TIME_OPTIONS: readonly string[] = [
  ...Array.from({ length: 48 }, (_, index) => halfHourLabel(index)),
  CATEGORY_AVAILABILITY_ALL_DAY.closingHour,
];

/** Not used in the app. */
export const CATEGORY_AVAILABILITY_COPY = {
  fallbackTitle: 'Availability',
  titleSuffix: 'availability',
  subtitle: 'Set the weekly days and times this item can be ordered.',
  close: 'Close',
  presetsLabel: 'Availability presets',
  monTue: 'Mon-Tue',
  weekdays: 'Weekdays',
  weekend: 'Weekend',
  closed: 'Closed',
  allDays: 'All days',
  adding: 'Adding...',
  loading: 'Loading...',
  noDays: 'No working days are configured for this tenant.',
  day: 'Day',
  active: 'Active',
  allDay: 'All day',
  start: 'Start',
  end: 'End',
  saving: 'Saving...',
  save: 'Save availability',
  done: 'Done',
  saved: 'Availability updated.',
  defaultAdded: 'Default availability added.',
  loadFailed: 'Could not load availability.',
  saveFailed: 'Could not save availability.',
  defaultFailed: 'Could not add default availability.',
} as const;

function halfHourLabel(index: number): string {
  const hour = Math.floor(index / 2);
  const clockHour = twoDigits(hour % 12 || 12);
  return `${clockHour}:${index % 2 ? '30' : '00'} ${hour < 12 ? 'AM' : 'PM'}`;
}
