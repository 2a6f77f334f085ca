import { useLayoutEffect, useRef, useState } from 'react';

/** A stable way for a flow to ask for the props of the last drawing. */
export function useLatest<Value>(value: Value): () => Value {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  const [read] = useState(() => () => latest.current);
  return read;
}
