const LABELS = [
  ['firstNameMissing', 'Missing first name'],
  ['firstNameSuspicious', 'First name needs review'],
  ['lastNameMissing', 'Missing last name'],
  ['lastNameSuspicious', 'Last name needs review'],
  ['nameConflicts', 'Profile/order disagreements'],
  ['neutralGreetings', 'Neutral greeting'],
  ['needsReview', 'Guests needing review'],
] as const;

export type NameQualityCounts = Partial<Record<(typeof LABELS)[number][0], number | null>>;

/** What a review found among the names that greetings use. No caller in the app. */
export function nameQualitySummary(counts: NameQualityCounts): string {
  return LABELS.flatMap(([key, label]) => {
    const count = counts[key];
    return count == null ? [] : `${label}: ${count.toLocaleString()}`;
  }).join(' · ');
}
