import { touchNativeRegisterActivity } from '@brivel/core';
import type { UseActivityNote } from './use-activity-note.types';

/** Sees every touch, those of sheets too, on its way to a control, and takes none. */
function noteTouch(): boolean {
  touchNativeRegisterActivity();
  return false;
}

const PROPS = { onStartShouldSetResponderCapture: noteTouch };

export const useActivityNote: UseActivityNote = () => PROPS;
