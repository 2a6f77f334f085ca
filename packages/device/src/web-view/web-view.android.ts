import { useEffect, useEffectEvent } from 'react';
import type { WebViewComponent } from './web-view.types';

/** This build has no web view library, so every page fails to load. */
export const WebView: WebViewComponent = function WebView({ onError }) {
  const fail = useEffectEvent(() => onError?.({ description: 'This build cannot show web pages.' }));
  useEffect(() => fail(), []);
  return null;
};
