import type { Clipboard, Share } from '../device.types';
import { dialogs } from './dialogs';

export const clipboard: Clipboard = {
  setString: (text) => navigator.clipboard.writeText(text),
};

async function offerToCopy(message: string, title = 'Share'): Promise<'shared' | 'dismissed'> {
  const answer = await dialogs.show({
    title,
    message,
    buttons: [
      { text: 'Cancel', answer: 'dismissed', style: 'cancel' },
      { text: 'Copy', answer: 'shared' },
    ],
    dismissAnswer: 'dismissed',
  });
  if (answer === 'shared') await clipboard.setString(message);
  return answer;
}

export const share: Share = {
  async share({ message, title }) {
    // Many desktop browsers have no share sheet.
    if (typeof navigator.share !== 'function') return offerToCopy(message, title);
    try {
      await navigator.share({ text: message, title });
      return 'shared';
    } catch (error) {
      if (error instanceof DOMException && error.name === 'AbortError') return 'dismissed';
      throw error;
    }
  },
};
