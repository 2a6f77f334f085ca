/*
 * Checks when the empty-list art shows the cannabis picture, how a random number picks one, and
 * what is left on screen when an image fails. Image loading is observed by replacing the window's
 * Image constructor, so a test can count the requests and fire their error events itself.
 */
import { testDevice } from '@brivel/device/testing';
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import type { NoDataLottieProps } from './no-data-lottie';

// The addresses are made when the module is loaded.
testDevice.buildConfig.CANNABIS_LOADING_ICON_BASE = 'https://pictures.test/';
/**
 * These must stay dynamic imports below the setting: static ones are hoisted and would build the
 * picture addresses before the base is set.
 */
const { NoDataLottie, Picture, pickRandomCannabisLoadingIcon } = await import('../index');
const { authStore } = await import('@brivel/core');

const picture = () => screen.queryByLabelText('Cannabis loading animation');

/** The images that are being loaded from now on. */
function watchImages(): HTMLImageElement[] {
  const images: HTMLImageElement[] = [];
  // A plain function, because the mock is called with `new`, which an arrow function doesn't
  // support; the element it returns takes the place of the constructed object.
  vi.spyOn(window, 'Image').mockImplementation(function () {
    const image = document.createElement('img');
    images.push(image);
    return image;
  });
  return images;
}

const fail = (image: HTMLImageElement | undefined) => act(() => void image?.dispatchEvent(new Event('error')));

// An explicit null business type is kept as "none" and doesn't fall back to the account's, so the
// last row shows no picture.
test.each<[NoDataLottieProps, boolean]>([
  [{ loading: true }, true],
  [{ businessAwareArtwork: true }, true],
  [{ text: 'Nothing here' }, false],
  [{ loading: true, businessType: null }, false],
])('a dispensary’s art with %j is its picture: %s', (props, shown) => {
  authStore.setState({ businessType: ' Cannabis ' });
  render(<NoDataLottie {...props} />);
  expect(picture() !== null).toBe(shown);
});

test('a picture that failed is not tried again', () => {
  const images = watchImages();
  const { rerender } = render(<NoDataLottie loading businessType="cannabis" />);
  fail(images[0]);
  rerender(<NoDataLottie businessAwareArtwork businessType="cannabis" />);
  // The count of 1 proves that the rerender made no second request, although its props ask for the
  // picture again.
  expect([picture(), images.length]).toEqual([null, 1]);
});

test('any random number picks one of the ten', () => {
  // With ten pictures, -1 gives index -10, raised to 0; 0.95 gives 9; and 1 gives 10, lowered to
  // 9.
  const picked = [-1, 0.95, 1].map((number) => pickRandomCannabisLoadingIcon(() => number));
  const folder = 'https://pictures.test/assets/loading_icons_transparent_pack/webp_256/';
  expect(picked).toEqual(['01_watering', '10_waiting', '10_waiting'].map((name) => `${folder}${name}_256.webp`));
});

test('a product keeps its initials when its photo fails, and a new photo is tried afresh', () => {
  const images = watchImages();
  const { rerender } = render(<Picture name="Chips & guacamole" uri="https://pictures.test/1" height={64} />);
  fail(images[0]);
  expect(screen.queryByText('CG')).not.toBeNull();
  rerender(<Picture name="Chips & guacamole" uri="https://pictures.test/2" height={64} />);
  expect(images.map((image) => image.src)).toEqual(['https://pictures.test/1', 'https://pictures.test/2']);
});
