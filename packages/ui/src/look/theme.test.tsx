import { nativeThemes, setNativeTheme } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { makeStyles, useWorkforceStyles } from '../index';

const useStyles = makeStyles((theme) => ({ error: { color: theme.danger } }));

test('styles follow the device until a theme is chosen; the workday dialogs always follow the device', async () => {
  const { result } = renderHook(() => [useStyles().error.color, useWorkforceStyles().error.color]);
  const [light, dark] = [nativeThemes.light.danger, nativeThemes.dark.danger];
  expect(result.current).toEqual([light, light]);
  act(() => testDevice.changeColorScheme('dark'));
  expect(result.current).toEqual([dark, dark]);
  await act(() => setNativeTheme('light'));
  expect(result.current).toEqual([light, dark]);
});
