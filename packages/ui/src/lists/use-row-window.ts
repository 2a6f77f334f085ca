import {
  startTransition,
  useCallback,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { RefObject } from 'react';
import type { ScrollView } from 'react-native';
import { offsetShowing, rowAt, rowTops, type ItemKey } from './row-places';

interface RowWindowInput {
  readonly scroller: RefObject<ScrollView | null>;
  readonly keys: readonly ItemKey[];
  /** From the content's top to the first row. */
  readonly lead: number;
  readonly initialRows: number;
  readonly resetKey: ItemKey | null | undefined;
  readonly revealKey: ItemKey | null | undefined;
}

interface Measures {
  readonly heights: ReadonlyMap<ItemKey, number>;
  /** Taken once, from the first rows: one that kept changing would shift the content under the finger. */
  readonly estimate: number | null;
}

/** In heights of the window: how much is drawn ahead on either side. */
const AHEAD = 1;
/** After a reset the rows ahead wait for a pause in the typing, or a scroll, so that a key draws only what is seen. */
const AHEAD_AFTER_MS = 400;
/** The drawn rows follow the scrolling in steps of this many points. */
const STEP = 48;
/** So many rows that have gone keep their height, in case they come back with the next search. */
const MOST_GONE = 100;

function useMeasures(keys: readonly ItemKey[]) {
  const [measures, setMeasures] = useState<Measures>({ heights: new Map(), estimate: null });
  const fresh = useRef(new Map<ItemKey, number>());
  const frame = useRef<number | null>(null);
  useEffect(() => () => cancelAnimationFrame(frame.current ?? 0), []);

  // A ticket's list lives as long as the register: it would remember every line of the day.
  if (measures.heights.size > keys.length + MOST_GONE) {
    const present = new Set(keys);
    setMeasures({ ...measures, heights: new Map([...measures.heights].filter(([key]) => present.has(key))) });
  }

  // Rows report one by one; a frame's reports make one draw.
  const measureRow = useCallback((key: ItemKey, height: number) => {
    // A screen behind another measures 0.
    if (height <= 0) return;
    fresh.current.set(key, height);
    frame.current ??= requestAnimationFrame(() => {
      const batch = [...fresh.current];
      fresh.current.clear();
      frame.current = null;
      setMeasures((known) => {
        if (batch.every(([row, rowHeight]) => known.heights.get(row) === rowHeight)) return known;
        const average = Math.round(batch.reduce((sum, [, rowHeight]) => sum + rowHeight, 0) / batch.length);
        return { heights: new Map([...known.heights, ...batch]), estimate: known.estimate ?? average };
      });
    });
  }, []);
  return { ...measures, measureRow };
}

/**
 * Says which rows to draw, and how much room to leave for the others. Heights are kept by key and positions worked out
 * from them, so the whole length is known at once, and a line removed at the top misplaces nothing.
 */
export function useRowWindow({ scroller, keys, lead, initialRows, resetKey, revealKey }: RowWindowInput) {
  const { heights, estimate, measureRow } = useMeasures(keys);
  const [windowHeight, setWindowHeight] = useState(0);
  const [offset, setOffset] = useState(0);
  const exactOffset = useRef(0);
  const tops = useMemo(() => rowTops(keys, heights, estimate ?? 0), [keys, heights, estimate]);
  const isMeasured = windowHeight > 0 && estimate !== null;

  const [start, setStart] = useState({ resetKey, drawsAhead: false });
  if (!Object.is(start.resetKey, resetKey)) {
    setStart({ resetKey, drawsAhead: false });
    setOffset(0);
  }
  useLayoutEffect(() => {
    if (exactOffset.current > 0) scroller.current?.scrollTo({ y: 0, animated: false });
    exactOffset.current = 0;
  }, [scroller, resetKey]);
  useEffect(() => {
    if (!isMeasured) return undefined;
    const timer = setTimeout(() => startTransition(() => setStart({ resetKey, drawsAhead: true })), AHEAD_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isMeasured, resetKey]);

  function scrolledTo(y: number): void {
    exactOffset.current = y;
    setOffset(Math.floor(y / STEP) * STEP);
  }

  const sought = useRef<ItemKey | null>(null);
  const seek = useEffectEvent(() => {
    const key = sought.current;
    if (key === null || !isMeasured) return;
    const index = keys.indexOf(key);
    // A row that wasn't drawn yet is only estimated, and is sought once more when it has been measured.
    if (index < 0 || heights.has(key)) sought.current = null;
    if (index < 0) return;
    const y = offsetShowing(
      lead + (tops[index] ?? 0),
      lead + (tops[index + 1] ?? 0),
      exactOffset.current,
      windowHeight,
    );
    if (y === exactOffset.current) return;
    scroller.current?.scrollTo({ y, animated: false });
    scrolledTo(y);
  });
  useEffect(() => {
    sought.current = revealKey ?? null;
  }, [revealKey]);
  useEffect(() => seek(), [revealKey, tops, isMeasured]);

  const length = tops.at(-1) ?? 0;
  const ahead = start.drawsAhead || offset > 0 ? AHEAD * windowHeight : 0;
  // A list that has just shrunk is still scrolled beyond its end.
  const from = Math.min(offset - lead, Math.max(0, length - windowHeight));
  const first = isMeasured ? rowAt(tops, from - ahead) : 0;
  const end = Math.min(keys.length, isMeasured ? rowAt(tops, from + STEP + windowHeight + ahead) + 1 : initialRows);

  return {
    first,
    end,
    roomAbove: tops[first] ?? 0,
    roomBelow: length - (tops[end] ?? 0),
    /** How much of the rows is still below the window, in its heights; null until that is known. */
    windowsLeft: isMeasured ? (lead + length - offset - STEP - windowHeight) / windowHeight : null,
    measureRow,
    measureWindow: (height: number) => setWindowHeight((known) => height || known),
    scrolledTo,
  };
}
