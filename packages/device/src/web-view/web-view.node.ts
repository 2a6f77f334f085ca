import { useEffect, useImperativeHandle } from 'react';
import { testWebView } from '../testing/test-views';
import type { WebViewComponent } from './web-view.types';

export const WebView: WebViewComponent = function WebView(props) {
  const { ref } = props;
  useImperativeHandle(ref, () => ({
    run: (script) => void testWebView.scripts.push(script),
    focus: () => void (testWebView.focusRequests += 1),
  }));
  useEffect(() => void (testWebView.mounts += 1), []);
  useEffect(() => {
    testWebView.props = props;
    return () => {
      if (testWebView.props === props) testWebView.props = null;
    };
  });
  return null;
};
