/*
 * Renders the settings shell inside a real navigation container and checks what it shows while
 * loading and whether Back responds.
 */
import { BaseNavigationContainer, createNavigationContainerRef } from '@react-navigation/native';
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { SettingsParityShell, Text, type SettingsParityShellProps } from '../index';

function showPage(props: Partial<SettingsParityShellProps>) {
  const navigation = createNavigationContainerRef();
  render(
    <BaseNavigationContainer ref={navigation}>
      <SettingsParityShell title="Customer Display" {...props}>
        <Text>Paired displays</Text>
      </SettingsParityShell>
    </BaseNavigationContainer>,
  );
  const goBack = vi.fn();
  // The ref is empty until the container has mounted, so this has to follow the render. The shell
  // looks goBack up at the moment of the press and therefore finds the replacement.
  if (navigation.current) navigation.current.goBack = goBack;
  return goBack;
}

test('a page that is loading shows its error and the wait, not its content, and can still be refreshed', () => {
  const onRefresh = vi.fn();
  showPage({ loading: true, error: 'No connection.', onRefresh });
  expect([screen.getByRole('alert').textContent, screen.getByRole('status').textContent]).toEqual([
    'No connection.',
    'Loading...',
  ]);
  // queryByText gives null for a missing element, where getByText would throw.
  expect(screen.queryByText('Paired displays')).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  expect(onRefresh).toHaveBeenCalledOnce();
});

// Each pair is the prop and the number of calls expected after one press.
test.each([
  [false, 1],
  [true, 0],
])('with backDisabled %s, "Back" leaves %i times', (backDisabled, times) => {
  const goBack = showPage({ backDisabled });
  fireEvent.click(screen.getByRole('button', { name: 'Back' }));
  expect(goBack).toHaveBeenCalledTimes(times);
});
