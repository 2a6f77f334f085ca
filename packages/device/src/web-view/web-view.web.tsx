import { useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { View } from 'react-native';
import { openFrame } from '../browser/page-frame';
import type { WebViewComponent, WebViewHandle } from './web-view.types';

const FILL = { position: 'absolute', inset: 0 } as const;

export const WebView: WebViewComponent = function WebView({ ref, url, style, isHiddenFromAccessibility, ...rest }) {
  const holder = useRef<HTMLDivElement>(null);
  const frame = useRef<WebViewHandle>(null);
  const latest = useEffectEvent(() => rest);

  useImperativeHandle(
    ref,
    () => ({ run: (script) => frame.current?.run(script), focus: () => frame.current?.focus() }),
    [],
  );
  useEffect(() => {
    if (!holder.current) return;
    const opened = openFrame(holder.current, url, () => latest());
    frame.current = opened;
    return opened.close;
  }, [url]);

  return (
    <View style={[{ flex: 1 }, style]} aria-hidden={isHiddenFromAccessibility}>
      <div ref={holder} style={FILL} />
    </View>
  );
};
