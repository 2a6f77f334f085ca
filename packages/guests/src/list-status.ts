/** A search also finds unfinished profiles, or their guests would be entered a second time. */
export function guestListProfileStatus(needsDetails: boolean, search: string): 'needs-details' | 'all' | 'ready' {
  if (needsDetails) return 'needs-details';
  return search.trim() ? 'all' : 'ready';
}
