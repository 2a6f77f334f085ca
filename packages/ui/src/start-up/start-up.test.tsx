import { act, fireEvent, render, screen } from '@testing-library/react';
import { Platform } from 'react-native';
import { expect, test, vi } from 'vitest';
import {
  getAndroidContentTopInset,
  getAndroidNavigationBarBottomInset,
  getAndroidStatusBarTopInset,
  KovraErrorBoundary,
  Text,
  WebShellLoading,
} from '../index';

test('the cover offers a way out 20 seconds after it appeared, whatever changed meanwhile', () => {
  vi.useFakeTimers();
  const onRetry = vi.fn();
  const { rerender } = render(<WebShellLoading />);
  act(() => void vi.advanceTimersByTime(19_999));
  rerender(<WebShellLoading message="Checking your register…" onRetry={onRetry} />);
  expect(screen.queryByRole('button')).toBeNull();

  act(() => void vi.advanceTimersByTime(1));
  expect(screen.getAllByRole('button')).toHaveLength(1);
  fireEvent.click(screen.getByRole('button', { name: 'Retry loading Brivel' }));
  expect(onRetry).toHaveBeenCalledOnce();
});

test('a render error is reported as critical, and "Try again" brings the screen back', () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const report = vi.fn();
  let broken = true;
  function Register() {
    if (broken) throw new Error('No ticket');
    return <Text>Ready</Text>;
  }
  render(
    <KovraErrorBoundary report={report}>
      <Register />
    </KovraErrorBoundary>,
  );
  expect(report).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      severity: 'CRITICAL',
      description: 'No ticket',
      scope: expect.stringContaining('error-boundary'),
      componentStack: expect.stringContaining('Register'),
    }),
  );

  broken = false;
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(screen.queryByText('Ready')).not.toBeNull();
});

test('insets are whole numbers, and a bar of unknown height still gets room', () => {
  expect(getAndroidStatusBarTopInset(20.2)).toBe(21);
  expect(getAndroidNavigationBarBottomInset(Number.NaN)).toBe(24);
  const version = vi.spyOn(Platform, 'Version', 'get').mockReturnValue(34);
  expect(getAndroidContentTopInset(0)).toBe(0);
  version.mockReturnValue(35);
  expect(getAndroidContentTopInset(0)).toBe(24);
});
