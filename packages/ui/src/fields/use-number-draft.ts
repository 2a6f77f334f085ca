import { useState } from 'react';

interface Draft {
  readonly text: string;
  /** The number that the text was reported as. */
  readonly reads: number | null;
}

/**
 * The text being typed for a number. Showing the number instead would turn "3." into "3", and 3.5 into 35.
 * The draft ends when the number changes from elsewhere.
 */
export function useNumberDraft(value: number | null) {
  const [draft, setDraft] = useState<Draft | null>(null);
  const [seen, setSeen] = useState(value);
  if (!Object.is(value, seen)) {
    setSeen(value);
    if (value !== draft?.reads) setDraft(null);
  }
  return [draft?.text ?? null, setDraft] as const;
}
