/*
 * Puts the demo strip over the screen and, below it, up to two further panels chosen from the
 * session: the guided steps when the experience mode is guided, and the PIN hint when the runtime
 * is local. The outer component only picks a key, and the inner one holds the flow. That flow
 * carries the clock and the two busy flags, which the strip shows, while the strip's buttons call
 * back into the flow.
 */
import { useStore } from '@brivel/core';
import { demoPinHint, demoTimeLeft, LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN } from '@brivel/demo';
import { makeStyles, space, Text, useInsets, useLayout } from '@brivel/ui';
import { useEffect } from 'react';
import { View } from 'react-native';
import { useFlowInstance } from '../common';
import { createDemoBannerFlow, type DemoControls } from './demo-banner-flow';
import { DemoStrip } from './demo-strip';
import { GuidedDemoPanel } from './guided-demo-panel';

/** Stands above every screen while a demo runs. Another session starts it afresh. */
export function DemoModeBanner(controls: DemoControls) {
  // These three fields together identify a run. When one of them changes, React discards the inner
  // banner and mounts a new one, so the flow is created again from the new controls and the guided
  // panel goes back to its first step.
  const { sessionId, businessType, issuedAt } = controls.session;
  return <SessionBanner key={`${sessionId}:${businessType}:${issuedAt}`} {...controls} />;
}

function SessionBanner(controls: DemoControls) {
  const { session } = controls;
  const styles = useStyles();
  const insets = useInsets();
  const { gutter } = useLayout();
  const flow = useFlowInstance(() => createDemoBannerFlow(controls));
  // Whatever `start` returns is handed to React as the cleanup, so keep the arrow an expression
  // without braces.
  useEffect(() => flow.start(), [flow]);
  // The remaining time is derived from the session and the flow's `now`, so it moves on only when
  // the flow's state does.
  const timeLeft = useStore(flow, ({ now }) => demoTimeLeft(session, now));
  const exiting = useStore(flow, (state) => state.exiting);
  const resetting = useStore(flow, (state) => state.resetting);

  return (
    <View style={[styles.banner, { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right }]}>
      <DemoStrip
        session={session}
        timeLeft={timeLeft}
        exiting={exiting}
        resetting={resetting}
        onReset={() => void flow.reset()}
        onExit={flow.exit}
      />
      {session.experienceMode === 'guided' && (
        <GuidedDemoPanel
          businessType={session.businessType}
          style={[styles.panel, { paddingHorizontal: gutter, paddingVertical: space.sm }]}
        />
      )}
      {session.runtime === 'local' && (
        <View style={[styles.panel, { paddingHorizontal: gutter, paddingVertical: 2 }]}>
          <Text variant="caption" tone="muted" tabular numberOfLines={1} style={styles.pinHint}>
            {demoPinHint(LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN)}
          </Text>
        </View>
      )}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  // The status bar's icons follow the theme, so the ground under them does too.
  banner: { backgroundColor: theme.bg },
  pinHint: { fontSize: 13, lineHeight: 16 },
  panel: { borderBottomWidth: 1, borderBottomColor: theme.border, backgroundColor: theme.surface },
}));
