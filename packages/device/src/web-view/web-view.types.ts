import type { ReactElement, Ref } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export interface WebViewHandle {
  /** Runs a script in the current document. */
  run(script: string): void;
  focus(): void;
}

export interface WebViewMessage {
  /** What the page gave to `window.ReactNativeWebView.postMessage`. */
  readonly data: string;
  /** The address of the document that posted it; on Android often only its origin. Trust the message only as far as this. */
  readonly url: string;
  /** For `waitForWebViewVisualState`; absent where views have no native tag. */
  readonly viewTag?: number;
}

export interface WebViewProps {
  readonly ref?: Ref<WebViewHandle>;
  /** Only documents of its origin stay in the view. */
  readonly url: string;
  /** Runs at the start of each such document, as it stands at that moment. */
  readonly scriptBeforeContent?: string;
  readonly onMessage: (message: WebViewMessage) => void;
  /** Sees where the page wants to go, and answers whether that may load here. */
  readonly shouldLoad?: (url: string) => boolean;
  readonly onLoadStart?: () => void;
  readonly onLoadEnd?: () => void;
  readonly onError?: (failure: { readonly description?: string }) => void;
  /** A browser hides a frame's status: there such a page is an `onError`. */
  readonly onHttpError?: (failure: { readonly statusCode: number; readonly url: string }) => void;
  readonly isHiddenFromAccessibility?: boolean;
  readonly style?: StyleProp<ViewStyle>;
}

export type WebViewComponent = (props: WebViewProps) => ReactElement | null;
