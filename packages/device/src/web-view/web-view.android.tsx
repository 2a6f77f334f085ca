import { useImperativeHandle, useRef } from 'react';
import { View } from 'react-native';
import { WebView as LibraryView, type WebViewMessageEvent } from 'react-native-webview';
import type { WebViewComponent, WebViewMessage } from './web-view.types';

/** `shouldLoad` decides about all. What this list left out, the library would hand to another app unasked. */
const EVERY_LINK = ['*'];

function toMessage({ nativeEvent }: WebViewMessageEvent): WebViewMessage {
  const tag: unknown = Reflect.get(nativeEvent, 'target');
  return { data: nativeEvent.data, url: nativeEvent.url, viewTag: typeof tag === 'number' ? tag : undefined };
}

export const WebView: WebViewComponent = function WebView({ ref, url, style, isHiddenFromAccessibility, ...page }) {
  const view = useRef<LibraryView>(null);
  useImperativeHandle(
    ref,
    () => ({ run: (script) => view.current?.injectJavaScript(script), focus: () => view.current?.requestFocus() }),
    [],
  );

  return (
    <View
      style={[{ flex: 1 }, style]}
      importantForAccessibility={isHiddenFromAccessibility ? 'no-hide-descendants' : 'auto'}
    >
      <LibraryView
        ref={view}
        source={{ uri: url }}
        originWhitelist={EVERY_LINK}
        javaScriptEnabled
        domStorageEnabled
        thirdPartyCookiesEnabled
        nestedScrollEnabled
        setSupportMultipleWindows={false}
        webviewDebuggingEnabled={false}
        injectedJavaScriptBeforeContentLoaded={page.scriptBeforeContent}
        onMessage={(event) => page.onMessage(toMessage(event))}
        onShouldStartLoadWithRequest={(request) => page.shouldLoad?.(request.url) ?? true}
        // It also comes when a loaded page only changes its route, and then no end need follow.
        onLoadStart={({ nativeEvent }) => nativeEvent.loading && page.onLoadStart?.()}
        onLoadEnd={() => page.onLoadEnd?.()}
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
};
