import { useStore } from '@brivel/core';
import { guidanceAiEligibilityText, isChatEnabled, type AssistantChat, type ChatSetting } from '@brivel/guidance';
import { Button, Card, makeStyles, Row, space, Text, TextField } from '@brivel/ui';
import { useEffect } from 'react';
import { View } from 'react-native';
import { HelpError } from '../help-notices';
import { helpStyles } from '../help-styles';
import { useHelpWords } from '../help-words';
import { Observation } from './observation';

interface GuidanceAiSectionProps extends ChatSetting {
  /** It outlives the section, which goes while the guide loads again, so that a half-typed question stays. */
  readonly chat: AssistantChat;
  /** The assistant waits for the operator. */
  readonly onProposal?: () => void;
}

export function GuidanceAiSection({ chat, onProposal, ...setting }: GuidanceAiSectionProps) {
  const { context, session, deviceId, online, roleAllowed, locale } = setting;
  const { copy } = useHelpWords();
  const isEligible = context?.ai?.eligible === true;
  const linked = session.assistantSessionId ?? null;
  useEffect(() => chat.open(linked, online && isEligible), [chat, session.id, linked, deviceId, online, isEligible]);

  const reason = roleAllowed ? context?.ai?.reason : 'ROLE_REQUIRED';
  return (
    <Card title={copy('ai')}>
      {isChatEnabled(setting) ? (
        <Conversation chat={chat} onProposal={onProposal} {...setting} />
      ) : (
        <Text tone="muted">{online ? guidanceAiEligibilityText(reason, locale) : copy('offline')}</Text>
      )}
    </Card>
  );
}

function Conversation({ chat, onProposal, ...setting }: GuidanceAiSectionProps) {
  const styles = useStyles();
  const { copy, text } = useHelpWords();
  const { lines, typed, pendingTurn, pendingResult, busy, hasFailed } = useStore(chat, (state) => state);
  // Nobody is asked to run a test without being told which.
  const test = setting.catalog.actions.find(({ deviceTool }) => deviceTool && deviceTool === pendingTurn?.toolName);
  const speakers = { assistant: 'AI', user: setting.locale === 'es' ? 'Tú' : 'You' };
  const mayAsk = !busy && !pendingTurn;
  return (
    <>
      {lines.length > 0 && (
        <View role="log" style={styles.lines}>
          {lines.map(({ role, content }, place) => (
            <View key={place} style={[styles.line, styles[role]]}>
              <Text variant="label" tone="muted">
                {speakers[role]}
              </Text>
              <Text selectable>{content}</Text>
            </View>
          ))}
        </View>
      )}
      {pendingTurn && (
        <View onLayout={onProposal}>
          <Card style={[helpStyles.inset, helpStyles.notice]}>
            <Text variant="strong">{pendingTurn.actionSummary || (test ? text(test.label) : pendingTurn.message)}</Text>
            {pendingResult ? (
              <Observation
                result={pendingResult}
                disabled={busy}
                onAnswer={(worked) => void chat.observed(setting, worked)}
              />
            ) : (
              <Row wrap>
                <Button
                  label={copy(pendingTurn.kind === 'CLIENT_ACTION' ? 'test' : 'approve')}
                  disabled={busy}
                  onPress={() => void chat.decide(setting, true)}
                  style={helpStyles.sharedButton}
                />
                <Button
                  variant="secondary"
                  label={copy('decline')}
                  disabled={busy}
                  onPress={() => void chat.decide(setting, false)}
                  style={helpStyles.sharedButton}
                />
              </Row>
            )}
          </Card>
        </View>
      )}
      {/* Beside the question or the buttons that it is about, which may be all that is in sight. */}
      <HelpError message={hasFailed ? copy('aiFailure') : null} />
      <TextField
        multiline
        hideLabel
        label={copy('aiPrompt')}
        placeholder={copy('aiPrompt')}
        value={typed}
        editable={mayAsk}
        onChangeText={chat.type}
      />
      <Button
        variant="secondary"
        icon="send"
        label={copy(busy ? 'busy' : 'send')}
        disabled={!mayAsk || !typed.trim()}
        onPress={() => void chat.send(setting)}
      />
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  lines: { gap: space.sm },
  line: { maxWidth: '92%', padding: space.md, borderRadius: 12 },
  user: { alignSelf: 'flex-end', backgroundColor: theme.accentLight },
  assistant: { alignSelf: 'flex-start', backgroundColor: theme.surfaceAlt },
}));
