import { searchGuides, timeOf, useMobileGuidance } from '@brivel/guidance';
import type { GuidanceSession, GuideDefinition } from '@brivel/records';
import {
  BusyState,
  ChipRow,
  EmptyState,
  Grid,
  ListRow,
  ListSection,
  PillButton,
  Screen,
  SearchField,
  useLayout,
} from '@brivel/ui';
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { GuideCard } from './guide-card';
import { HelpError, HelpNotice } from './help-notices';
import { useHelpWords } from './help-words';
import { offeredGuides } from './offered-guides';
import { useHelpNavigation } from './use-help-navigation';

const FILTERS = [
  { mode: 'all', label: 'help' },
  { mode: 'SETUP', label: 'setup' },
  { mode: 'TROUBLESHOOT', label: 'troubleshoot' },
] as const;

const RECENT_OUTCOMES = 5;

function recentOutcomes(sessions: readonly GuidanceSession[], guides: readonly GuideDefinition[]) {
  return sessions
    .filter(({ status }) => status !== 'IN_PROGRESS')
    .flatMap((session) => guides.filter(({ id }) => id === session.guideId).map((guide) => ({ session, guide })))
    .sort((a, b) => timeOf(b.session.updatedAt) - timeOf(a.session.updatedAt))
    .slice(0, RECENT_OUTCOMES);
}

export function HelpCenterScreen() {
  const help = useMobileGuidance();
  const { navigation, edges } = useHelpNavigation();
  const { locale, copy, text, time, storeLine } = useHelpWords();
  const { isTablet } = useLayout();
  const [search, setSearch] = useState('');
  const [mode, setMode] = useState<(typeof FILTERS)[number]['mode']>('all');

  // Back from a guide, its card has to say "Resume".
  const { refresh, sessions } = help;
  useFocusEffect(useCallback(() => void refresh(), [refresh]));

  const ofMode = offeredGuides(help).filter((guide) => mode === 'all' || guide.mode === mode);
  const guides = searchGuides(ofMode, search, locale);
  const outcomes = recentOutcomes(sessions, guides);
  const open = ({ id }: GuideDefinition) => navigation.navigate('GuidedHelp', { guideId: id });
  const isBegun = ({ id }: GuideDefinition) =>
    sessions.some(({ guideId, status }) => guideId === id && status === 'IN_PROGRESS');

  return (
    <Screen
      title={copy('help')}
      subtitle={storeLine(help.scope)}
      width={960}
      edges={edges}
      onBack={() => navigation.goBack()}
      backLabel={copy('back')}
    >
      {!help.online && <HelpNotice name="offline" />}
      <HelpError message={help.error} />
      {help.context?.guidanceEnabled === false ? (
        <HelpNotice name="disabled" />
      ) : (
        <>
          <SearchField label={copy('search')} value={search} onChangeText={setSearch} />
          <ChipRow aria-label={copy('help')}>
            {FILTERS.map((filter) => (
              <PillButton
                key={filter.mode}
                label={copy(filter.label)}
                active={mode === filter.mode}
                onPress={() => setMode(filter.mode)}
              />
            ))}
          </ChipRow>
          <Grid columns={isTablet ? 2 : 1}>
            {guides.map((guide) => (
              <GuideCard key={guide.id} guide={guide} isBegun={isBegun(guide)} onPress={() => open(guide)} />
            ))}
          </Grid>
          {/* Above the guides it would move them under a finger when it goes. */}
          {help.loading && <BusyState message={copy('busy')} />}
          {outcomes.length > 0 && (
            <ListSection title={copy('recent')}>
              {outcomes.map(({ session: { id, status, updatedAt }, guide }) => (
                <ListRow
                  key={`${guide.id}:${id}`}
                  icon={status === 'RESOLVED' ? 'success' : 'flag'}
                  label={text(guide.title)}
                  description={`${copy(status === 'RESOLVED' ? 'resolved' : 'unresolved')} · ${time(updatedAt)}`}
                  onPress={() => open(guide)}
                />
              ))}
            </ListSection>
          )}
          {!help.loading && guides.length === 0 && <EmptyState icon="search" title={copy('noResults')} />}
        </>
      )}
    </Screen>
  );
}
