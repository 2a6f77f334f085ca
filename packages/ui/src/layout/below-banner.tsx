import { useMemo, useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { ScreensTop } from './screens-top';
import { useInsets } from './use-layout';

/** For screens with a banner above them, which has made room for the status bar already. */
export function BelowBanner({ children }: { readonly children: ReactNode }) {
  const insets = useInsets();
  const remaining = useMemo(() => ({ ...insets, top: 0 }), [insets]);
  const [top, setTop] = useState(0);
  return (
    <View style={styles.fill} onLayout={({ nativeEvent }) => setTop(nativeEvent.layout.y)}>
      <SafeAreaInsetsContext value={remaining}>
        <ScreensTop value={top}>{children}</ScreensTop>
      </SafeAreaInsetsContext>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
