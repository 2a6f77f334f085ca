import { createAssistantChat, useMobileGuidance } from '@brivel/guidance';
import {
  BusyState,
  Button,
  Card,
  EmptyState,
  FORM_SCROLLING,
  IconButton,
  Screen,
  sizes,
  space,
  Stack,
  useLayout,
} from '@brivel/ui';
import { useEffect, useMemo, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { HelpRoutes, ScreenProps } from '../../common';
import { HelpError, HelpNotice } from '../help-notices';
import { useHelpWords } from '../help-words';
import { offeredGuides } from '../offered-guides';
import { useHelpNavigation } from '../use-help-navigation';
import { FurtherHelp } from './further-help';
import { GuidanceAiSection } from './guidance-ai-section';
import { Observation } from './observation';
import { openTarget } from './open-target';
import { StepActions } from './step-actions';
import { StepFindings } from './step-findings';
import { StepFooter } from './step-footer';
import { StepInstructions } from './step-instructions';
import { useGuideSession } from './use-guide-session';

export function GuidedHelpScreen({ route }: ScreenProps<HelpRoutes, 'GuidedHelp'>) {
  const { guideId, resourceIds } = route.params;
  const help = useMobileGuidance();
  const { navigation, edges } = useHelpNavigation();
  const { locale, copy, text, storeLine } = useHelpWords();
  const { isTablet, isWide, gutter } = useLayout();
  // The next cashier doesn't find the last one's half-typed question.
  const topic = `${help.scope.tenant}:${help.scope.userId}:${guideId}`;
  const chat = useMemo(() => createAssistantChat(topic), [topic]);
  const [isStillInSetup, setStillInSetup] = useState(false);
  const scroller = useRef<ScrollView>(null);

  const { context, scope, online, busy, pendingObservation } = help;
  const guide = offeredGuides(help, guideId).find(({ id }) => id === guideId);
  const open = useGuideSession(help, guide, resourceIds);
  const stepId = open?.step.id;
  // Every step begins at its top.
  useEffect(() => {
    scroller.current?.scrollTo({ y: 0, animated: false });
  }, [stepId]);
  const isDisabled = context?.guidanceEnabled === false;
  const leave = () => navigation.goBack();

  if (!guide || isDisabled) {
    return (
      <Screen edges={edges}>
        {/* The guide may be one that only the service's answer brings. */}
        <EmptyState
          icon={help.loading ? 'hourglass' : 'book'}
          title={copy(isDisabled ? 'disabled' : help.loading ? 'busy' : 'notFound')}
        >
          <Button label={copy('back')} onPress={leave} />
        </EmptyState>
      </Screen>
    );
  }

  const save = { label: copy('save'), disabled: busy, onPress: leave };
  return (
    <Screen
      title={text(guide.title)}
      subtitle={`${storeLine(scope)} · ${scope.runtime}`}
      width={isWide ? 1080 : 'page'}
      scroll="none"
      edges={edges}
      actions={isTablet ? <Button variant="secondary" {...save} /> : <IconButton icon="close" {...save} />}
      footer={open && <StepFooter {...open} />}
    >
      <ScrollView
        ref={scroller}
        {...FORM_SCROLLING}
        style={{ marginHorizontal: -gutter }}
        contentContainerStyle={[styles.content, { padding: gutter, paddingTop: 0 }]}
      >
        {!online && <HelpNotice name="offline" />}
        {help.notice && <HelpNotice name={help.notice} />}
        {!help.compatible && <HelpNotice name="mismatch" />}
        {isStillInSetup && <HelpNotice name="setupReturn" />}
        <HelpError message={help.error} />
        {open ? (
          <View style={[styles.columns, isWide && styles.sideBySide]}>
            <Stack grow={isWide}>
              <Card style={styles.step}>
                <StepInstructions {...open} />
                <StepFindings {...open} />
                <StepActions
                  {...open}
                  onOpen={(screen) => openTarget(screen, navigation, () => setStillInSetup(true))}
                  onDiagnose={() => void help.diagnose(resourceIds)}
                />
              </Card>
              {pendingObservation && (
                // On a phone the question would appear out of sight.
                <View onLayout={({ nativeEvent }) => scroller.current?.scrollTo({ y: nativeEvent.layout.y })}>
                  <Card raised>
                    <Observation
                      result={pendingObservation.result}
                      note={copy('manual')}
                      disabled={busy || !online}
                      onAnswer={(worked) => void help.confirmObservation(worked)}
                    />
                  </Card>
                </View>
              )}
            </Stack>
            <Stack style={isWide && styles.side}>
              <FurtherHelp {...open} />
              <GuidanceAiSection
                chat={chat}
                context={context}
                session={open.session}
                catalog={help.catalog}
                locale={locale}
                deviceId={scope.deviceId}
                online={online}
                roleAllowed={help.roleAllowsAi}
                onProposal={isWide ? undefined : () => scroller.current?.scrollToEnd()}
              />
            </Stack>
          </View>
        ) : (
          <BusyState message={copy('busy')} />
        )}
      </ScrollView>
    </Screen>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, gap: space.md },
  columns: { gap: space.lg },
  sideBySide: { flexDirection: 'row', alignItems: 'flex-start' },
  step: { gap: space.lg },
  side: { width: sizes.sidePane + space.xxl },
});
