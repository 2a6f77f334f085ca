import { useContext, useState, type ReactNode } from 'react';
import { KeyboardAvoidingView, View, type LayoutChangeEvent } from 'react-native';
import { OUT_OF_SIGHT } from '../look/platform-look';
import { makeStyles } from '../look/theme';
import { sizes } from '../look/tokens';
import { InSight } from './in-sight';
import { ScreensTop } from './screens-top';
import { useTypingIn } from './use-keyboard-height';
import { useLayout } from './use-layout';

export type PaneName = 'main' | 'side';

export interface SplitPaneProps {
  readonly main: ReactNode;
  /** At the right of a tablet, over its whole height. */
  readonly side: ReactNode;
  /** The pane that a phone shows. */
  readonly shown: PaneName;
  /** Above the main pane of a tablet, and above either pane of a phone. */
  readonly header?: ReactNode;
  /** A phone's way to the other pane, below the header. */
  readonly switcher?: ReactNode;
}

/**
 * Two panes side by side, or one at a time where there is no room. Neither is ever unmounted, also when the device is
 * turned, so typed text and scroll positions last. What a phone's keyboard leaves goes to the pane alone: below the
 * header and the switcher, a search would show none of what it finds.
 */
export function SplitPane({ main, side, shown, header, switcher }: SplitPaneProps) {
  const styles = useStyles();
  const { isSplit } = useLayout();
  const isTyping = useTypingIn('screen');
  // The hidden pane keeps the size in which it will come back: a taller list would give up some of its scrolling.
  const [height, setHeight] = useState<number>();
  const measure = ({ nativeEvent }: LayoutChangeEvent) => setHeight(nativeEvent.layout.height || undefined);

  function pane(name: PaneName, content: ReactNode) {
    const hidden = !isSplit && shown !== name;
    const place = isSplit && name === 'side' ? [styles.column, { width: sizes.sidePane }] : styles.fill;
    return (
      <View
        aria-hidden={hidden}
        onLayout={(event) => !hidden && !isSplit && !isTyping && measure(event)}
        style={[name === 'side' && styles.side, hidden ? [styles.hidden, { height: height ?? '100%' }] : place]}
      >
        <InSight value={!hidden}>{content}</InSight>
      </View>
    );
  }

  return (
    <KeyboardAvoidingView
      behavior="padding"
      enabled={isTyping}
      keyboardVerticalOffset={useContext(ScreensTop)}
      style={[styles.fill, isSplit && { paddingRight: sizes.sidePane }]}
    >
      <View style={isTyping && !isSplit && styles.gone}>
        {header}
        {!isSplit && switcher}
      </View>
      {pane('main', main)}
      {pane('side', side)}
    </KeyboardAvoidingView>
  );
}

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1 },
  gone: { display: 'none' },
  side: { backgroundColor: theme.surface },
  column: { position: 'absolute', top: 0, right: 0, bottom: 0, borderLeftWidth: 1, borderLeftColor: theme.border },
  hidden: { ...OUT_OF_SIGHT, position: 'absolute', left: 0, right: 0, bottom: 0 },
}));
