import { BARCODE_SCAN_EVENT, device } from '@brivel/device';
import {
  useContext,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useState,
  type ReactNode,
} from 'react';
import { Modal } from 'react-native';
import { InSight } from '../layout/in-sight';
import { ScreensTop } from '../layout/screens-top';
import { makeStyles, isDarkTheme } from '../look/theme';
import { ToastHost } from '../toasts/toast-host';
import { letFocusLeave, rememberFocus, watchAutoFocus } from './focus';
import { keepModalMarkTrue } from './modal-mark';
import { OverlayLayer, UnderCover } from './overlay-layer';

export interface OverlayProps {
  readonly 'aria-label': string;
  /** Escape and the back button. Without it they do nothing: the screen below never gets them. */
  readonly onClose?: () => void;
  readonly onShow?: () => void;
  readonly children?: ReactNode;
}

/**
 * A see-through layer over the whole window, open for as long as it is mounted. The one opened last is on top, and it
 * alone gets the keyboard, the back button and the toasts.
 */
export function Overlay(props: OverlayProps) {
  // React sets children up before their parent, so one that opens together with the overlay around it would end below.
  const isTooEarly = useContext(OverlayLayer)?.isSettled === false;
  // Here, since one that a cover withdrew opens again with the focus elsewhere.
  const [returnFocus] = useState(rememberFocus);
  useEffect(() => returnFocus, [returnFocus]);
  return useContext(UnderCover) || isTooEarly ? null : <OpenOverlay {...props} />;
}

function OpenOverlay({ onClose, onShow, children, ...props }: OverlayProps) {
  const id = useId();
  const [isShown, setShown] = useState(false);
  // A step later, when this one has taken the focus: it would take it away from one opening inside it.
  const isSettled = useDeferredValue(isShown);
  const layer = useMemo(() => ({ id, isSettled }), [id, isSettled]);

  // A modal hears Android's back button by itself, but not the browser's.
  const takeBackPress = useEffectEvent(() => {
    onClose?.();
    return true;
  });
  useEffect(() => device.backButton.subscribe(() => takeBackPress()), []);
  // Unheard, a scanner's Enter would press the button that has the focus, and cancel a payment.
  useEffect(() => device.events.subscribe(BARCODE_SCAN_EVENT, () => undefined), []);

  return (
    <Modal
      {...props}
      ref={keepModalMarkTrue}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={() => onClose?.()}
      onShow={() => {
        setShown(true);
        onShow?.();
      }}
    >
      {!isShown && <Opening />}
      <OverlayLayer value={layer}>
        <InSight value>
          <ScreensTop value={0}>{children}</ScreensTop>
        </InSight>
        <ToastHost inSheet />
      </OverlayLayer>
      <KeepAutoFocus />
    </Modal>
  );
}

/** It stands before the content, so its effect runs before a field there takes the focus. */
function Opening() {
  useLayoutEffect(() => letFocusLeave(), []);
  return null;
}

/** It stands after the content, so its effects run after a field there has taken the focus. */
function KeepAutoFocus() {
  const [focus] = useState(watchAutoFocus);
  useLayoutEffect(() => focus.note(), [focus]);
  useEffect(() => focus.restore(), [focus]);
  return null;
}

export const useScrimStyle = makeStyles((theme) => ({
  scrim: { position: 'absolute', inset: 0, backgroundColor: `rgba(6, 10, 15, ${isDarkTheme(theme) ? 0.7 : 0.45})` },
}));
