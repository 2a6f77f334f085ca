// A person in front of the screen, who sees the views by their names and touches them.
(function () {
  const { alerts, dispatch } = $android;

  const isHidden = ({ kind, props }) =>
    props.importantForAccessibility === 'no-hide-descendants' || (kind === 'RNSScreen' && props.activityState === 0);
  const shown = (views) => views.filter((view) => !isHidden(view));
  /** Of a stack of screens only the last is in reach. */
  const inReach = (views) =>
    shown(views).flatMap((view) => {
      const { kind, children } = view;
      return [view, ...inReach(kind === 'RNSScreenStack' ? children.slice(-1) : children)];
    });
  function seen() {
    const all = inReach($android.views());
    const sheet = all.filter(({ kind }) => kind === 'RCTModalHostView').pop();
    return sheet ? inReach([sheet]) : all;
  }

  const textOf = ({ props, children }) => props.text ?? shown(children).map(textOf).join('');
  const nameOf = (view) => view.props.accessibilityLabel ?? textOf(view);
  const isControl = ({ props }) => props.accessible && props.focusable;
  const isNamed = (wanted) => (view) =>
    wanted.endsWith('…') ? nameOf(view).startsWith(wanted.slice(0, -1)) : nameOf(view) === wanted;

  function touch({ tag, handle }, type, isDown) {
    const place = { pageX: 5, pageY: 5, locationX: 5, locationY: 5 };
    const finger = { ...place, target: tag, identifier: 0, timestamp: Date.now() };
    dispatch(handle, type, { ...finger, touches: isDown ? [finger] : [], changedTouches: [finger] });
  }

  const BUTTONS = { buttonPositive: -1, buttonNegative: -2, buttonNeutral: -3 };
  function answerAlert({ dialog, onAction }, wanted) {
    const button = Object.keys(BUTTONS).find((name) => dialog[name] === wanted);
    if (!button) return false;
    alerts.shift();
    onAction('click', BUTTONS[button]);
    return true;
  }

  $android.hands = {
    start: $android.start,
    press(name) {
      if (alerts.length > 0) return answerAlert(alerts[0], name);
      const control = seen().filter(isControl).find(isNamed(name));
      if (!control || control.props.accessibilityState?.disabled) return false;
      touch(control, 'topTouchStart', true);
      touch(control, 'topTouchEnd', false);
      return true;
    },
    type(name, text) {
      const fields = seen().filter(({ kind }) => kind === 'AndroidTextInput');
      const field = fields.find(isNamed(name));
      if (field) dispatch(field.handle, 'topChange', { target: field.tag, text, eventCount: 1 });
      return Boolean(field);
    },
    /** Also under the app's cover. */
    load: (address) => $android.allViews().some(({ props }) => props.newSource?.uri === address),
    see: (text) => seen().some(isNamed(text)),
    read() {
      const words = seen().map((view) => (isControl(view) ? `[${nameOf(view)}]` : (view.props.text ?? '')));
      return [...alerts.map(({ dialog }) => JSON.stringify(dialog)), ...words.filter(Boolean)].join(' ');
    },
  };
})();
