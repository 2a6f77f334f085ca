import { useEffect, useImperativeHandle, useRef, useState } from 'react';
import { findNodeHandle, View } from 'react-native';
import { WebView as LibraryView, type WebViewMessageEvent } from 'react-native-webview';
import { webViewModule } from '../android/hardware/modules';
import { consoleLog } from '../log';
import type { WebViewComponent, WebViewMessage, WebViewProps } from './web-view.types';

/** `shouldLoad` decides about all. What this list left out, the library would hand to another app unasked. */
const EVERY_LINK = ['*'];

const LOOK_AGAIN_MS = 16;
/** A view is there within a frame or two. Without this end a page would never be loaded if it can't be found. */
const LOOKS = 120;

function originOf(address: string): string | null {
  try {
    return new URL(address).origin;
  } catch {
    return null;
  }
}

const withoutRoute = (address: string) => address.split('#', 1)[0];

function toMessage({ nativeEvent }: WebViewMessageEvent): WebViewMessage {
  const tag: unknown = Reflect.get(nativeEvent, 'target');
  return { data: nativeEvent.data, url: nativeEvent.url, viewTag: typeof tag === 'number' ? tag : undefined };
}

async function runAtDocumentStart(
  viewTag: number | null,
  origin: string | null,
  script: string,
  isWanted: () => boolean,
): Promise<boolean> {
  if (viewTag === null || origin === null) return false;
  // Frames within the page never had it.
  const inPage = `if (window === window.top) (function () {\n${script}\n})();`;
  for (let look = 0; look < LOOKS && isWanted(); look++) {
    const isTaken = await webViewModule.runAtDocumentStart(viewTag, origin, inPage);
    if (isTaken !== null) return isTaken;
    await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
  }
  return false;
}

interface PageViewProps extends WebViewProps {
  readonly onForeignPage: () => void;
}

function PageView({ ref, url, style, isHiddenFromAccessibility, onForeignPage, ...page }: PageViewProps) {
  const holder = useRef<View>(null);
  const view = useRef<LibraryView>(null);
  const shownAddress = useRef('');
  /** The page gets its address only once this is known. */
  const [scriptRuns, setScriptRuns] = useState<'at document start' | 'a little later' | null>(null);
  const ownOrigin = originOf(url);
  const { scriptBeforeContent = '' } = page;

  useImperativeHandle(
    ref,
    () => ({ run: (script) => view.current?.injectJavaScript(script), focus: () => view.current?.requestFocus() }),
    [],
  );
  useEffect(() => {
    let isWanted = true;
    async function give(): Promise<void> {
      const isTaken = await runAtDocumentStart(
        findNodeHandle(holder.current),
        ownOrigin,
        scriptBeforeContent,
        () => isWanted,
      ).catch((error: unknown) => consoleLog.warn('The web view did not take its script.', error));
      if (isWanted) setScriptRuns(isTaken ? 'at document start' : 'a little later');
    }
    void give();
    return () => void (isWanted = false);
  }, [ownOrigin, scriptBeforeContent]);

  /** The library lets a link pass that `shouldLoad` hasn't refused in time. */
  const isForeign = (address: string) =>
    ownOrigin !== null && /^https?:/i.test(address) && originOf(address) !== ownOrigin;

  /** This comes for every change of the address. The same address again is a page that loads anew. */
  function addressChanged(address: string, isLoading: boolean): void {
    const earlier = shownAddress.current;
    const isRoute = address !== earlier && address.startsWith(`${withoutRoute(earlier)}#`);
    shownAddress.current = address;
    if (isForeign(address)) {
      page.onLoadStart?.();
      onForeignPage();
    } else if (isLoading && !isRoute) {
      page.onLoadStart?.();
    }
  }

  return (
    <View
      ref={holder}
      collapsable={false}
      style={[{ flex: 1 }, style]}
      importantForAccessibility={isHiddenFromAccessibility ? 'no-hide-descendants' : 'auto'}
    >
      <LibraryView
        ref={view}
        source={scriptRuns ? { uri: url } : undefined}
        originWhitelist={EVERY_LINK}
        javaScriptEnabled
        domStorageEnabled
        thirdPartyCookiesEnabled
        nestedScrollEnabled
        setSupportMultipleWindows={false}
        webviewDebuggingEnabled={false}
        // The library runs it in any page, and only once that has begun.
        injectedJavaScriptBeforeContentLoaded={scriptRuns === 'a little later' ? scriptBeforeContent : undefined}
        onMessage={(event) => page.onMessage(toMessage(event))}
        onShouldStartLoadWithRequest={(request) => page.shouldLoad?.(request.url) ?? true}
        onLoadStart={({ nativeEvent }) => addressChanged(nativeEvent.url, nativeEvent.loading)}
        onLoadEnd={({ nativeEvent }) => {
          if (!isForeign(nativeEvent.url)) page.onLoadEnd?.();
        }}
        onError={({ nativeEvent }) => page.onError?.({ description: nativeEvent.description })}
        onHttpError={({ nativeEvent }) =>
          page.onHttpError?.({ statusCode: nativeEvent.statusCode, url: nativeEvent.url })
        }
        // Short of memory, the system ends the page's process and leaves the view blank.
        onRenderProcessGone={() => page.onError?.({ description: 'The page was closed by the system.' })}
        renderError={() => <View />}
      />
    </View>
  );
}

export const WebView: WebViewComponent = function WebView(props) {
  const [viewsBefore, setViewsBefore] = useState(0);
  return <PageView key={viewsBefore} {...props} onForeignPage={() => setViewsBefore(viewsBefore + 1)} />;
};
