import type { ViewProps } from 'react-native';

/** Keeps an open register from locking while somebody works at it. The props are for the view around all screens. */
export type UseActivityNote = () => Pick<ViewProps, 'onStartShouldSetResponderCapture'>;
