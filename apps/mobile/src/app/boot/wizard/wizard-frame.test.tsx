import { createEvent, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { WizardFrame } from './wizard-frame';

function Wizard() {
  const [step, setStep] = useState(0);
  const page = { name: '', title: `Page ${step + 1}`, icon: 'store', panel: null } as const;
  const turn = { onBack: () => setStep(step - 1), onNext: () => setStep(step + 1) };
  return <WizardFrame page={page} step={step} stepCount={5} canGoBack canAdvance busy={false} error={null} {...turn} />;
}

test('a double tap on "Next" turns one page, so that none goes unseen, and "Back" may be tapped as fast as one likes', () => {
  let now = 1000;
  function tapTwice(name: string) {
    now += 1000;
    for (const detail of [1, 2]) {
      const button = screen.getByRole('button', { name });
      const click = createEvent.click(button, { clientX: 200, clientY: 700, detail });
      fireEvent(button, Object.defineProperty(click, 'timeStamp', { value: now + detail * 150 }));
    }
    return screen.getByRole('heading', { name: /^Page/ }).textContent;
  }
  render(<Wizard />);
  expect(['Next', 'Next', 'Back'].map(tapTwice)).toEqual(['Page 2', 'Page 3', 'Page 1']);
});
