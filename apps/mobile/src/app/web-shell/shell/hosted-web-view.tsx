import { WebView, type WebViewProps } from '@brivel/device/web-view';
import { isTrustedDocument } from '../page/addresses';

export interface HostedWebViewProps extends WebViewProps {
  /** The trusted base address. */
  readonly allowedOrigin: string;
  readonly allowDevelopmentHttp?: boolean;
}

/** A web view that shows and hears one origin only. `shouldLoad` sees every other target too, but can't let it in. */
export function HostedWebView({
  allowedOrigin,
  allowDevelopmentHttp = false,
  onMessage,
  shouldLoad,
  ...settings
}: HostedWebViewProps) {
  const isTrusted = (url: string) => isTrustedDocument(url, allowedOrigin, allowDevelopmentHttp);
  return (
    <WebView
      {...settings}
      onMessage={(message) => {
        if (isTrusted(message.url)) onMessage(message);
      }}
      shouldLoad={(url) => url === 'about:blank' || (shouldLoad?.(url) !== false && isTrusted(url))}
    />
  );
}
