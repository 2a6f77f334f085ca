// React Native's own native half: views that are drawn nowhere, and the modules that the app calls.
(function () {
  const { tell, later, cancel, modules } = $android;
  const PHONE = { width: 412, height: 915, scale: 2.625, fontScale: 1, densityDpi: 420 };
  const frame = { x: 0, y: 0, width: PHONE.width, height: PHONE.height };

  const constants = (values) => ({ getConstants: () => values });
  const listening = { addListener() {}, removeListeners() {} };
  /** Nothing is drawn, so nothing comes of these. */
  const unseen = (...names) => Object.fromEntries(names.map((name) => [name, () => undefined]));
  const answer = (value) => () => Promise.resolve(value);

  const alerts = [];
  const core = {
    PlatformConstants: constants({
      Version: 34,
      Release: '14',
      Model: 'Test',
      Brand: 'Test',
      Manufacturer: 'Test',
      Fingerprint: 'test',
      uiMode: 'normal',
      isTesting: false,
      reactNativeVersion: { major: 0, minor: 83, patch: 9, prerelease: null },
    }),
    DeviceInfo: constants({
      Dimensions: { window: PHONE, screen: PHONE, windowPhysicalPixels: PHONE, screenPhysicalPixels: PHONE },
      isEdgeToEdge: true,
    }),
    RNCSafeAreaContext: constants({
      initialWindowMetrics: { insets: { top: 24, left: 0, right: 0, bottom: 48 }, frame },
    }),
    SourceCode: constants({ scriptURL: 'assets://index.android.bundle' }),
    I18nManager: constants({ isRTL: false, doLeftAndRightSwapInRTL: true, localeIdentifier: 'en_US' }),
    StatusBarManager: {
      ...constants({ HEIGHT: 24 }),
      ...unseen('setColor', 'setStyle', 'setHidden', 'setTranslucent'),
    },
    Appearance: { ...listening, getColorScheme: () => 'light' },
    AppState: {
      ...constants({ initialAppState: 'active' }),
      ...listening,
      getCurrentAppState: (done) => done({ app_state: 'active' }),
    },
    // Each flag stays as the script has it by default.
    NativeReactNativeFeatureFlagsCxx: new Proxy({}, { get: () => () => undefined }),
    NativeMicrotasksCxx: { queueMicrotask: (work) => HermesInternal.enqueueJob(work) },
    NativeIdleCallbacksCxx: {
      requestIdleCallback: (work) => later(() => work({ didTimeout: false, timeRemaining: () => 50 })),
      cancelIdleCallback: cancel,
    },
    NativeDOMCxx: {
      linkRootNode: () => null,
      measure: (_view, done) => done(0, 0, frame.width, frame.height, 0, 0),
      measureInWindow: (_view, done) => done(0, 0, frame.width, frame.height),
    },
    NativeAnimatedModule: {
      ...listening,
      ...unseen('startOperationBatch', 'finishOperationBatch', 'createAnimatedNode', 'updateAnimatedNodeConfig'),
      ...unseen('connectAnimatedNodes', 'disconnectAnimatedNodes', 'connectAnimatedNodeToView', 'dropAnimatedNode'),
      ...unseen('disconnectAnimatedNodeFromView', 'restoreDefaultValues', 'setAnimatedNodeValue', 'stopAnimation'),
      ...unseen('startListeningToAnimatedNodeValue', 'stopListeningToAnimatedNodeValue', 'flattenAnimatedNodeOffset'),
      ...unseen('addAnimatedEventToView', 'removeAnimatedEventFromView'),
      getValue: (_node, done) => done(0),
      startAnimatingNode(_id, _node, { iterations }, done) {
        if (iterations !== -1) later(() => done({ finished: true }));
      },
    },
    ExceptionsManager: {
      reportException({ message, stack, isFatal }) {
        const frames = stack.map((at) => `    at ${at.methodName} (:${at.lineNumber}:${at.column})`);
        tell({ report: [message.split('\n')[0], ...frames].join('\n'), isFatal });
      },
    },
    DialogManagerAndroid: {
      ...constants({
        buttonClicked: 'click',
        dismissed: 'dismiss',
        buttonPositive: -1,
        buttonNegative: -2,
        buttonNeutral: -3,
      }),
      showAlert: (dialog, _onError, onAction) => void alerts.push({ dialog, onAction }),
    },
    // The app's own requests go through Expo. These are the card library's reports to its maker.
    Networking: {
      ...listening,
      clearCookies: (done) => done(true),
      sendRequest: (_method, _url, id) =>
        void later(() => $android.emit('Networking', 'didCompleteNetworkResponse', [id, 'Out of reach', false])),
    },
    RNCNetInfo: {
      ...listening,
      getCurrentState: answer({ type: 'wifi', isConnected: true, isInternetReachable: true }),
    },
    PermissionsAndroid: {
      checkPermission: answer(true),
      requestMultiplePermissions: (names) =>
        Promise.resolve(Object.fromEntries(names.map((name) => [name, 'granted']))),
    },
    IntentAndroid: { getInitialURL: answer(null) },
    RNGestureHandlerModule: { install: () => true },
    // Only looked up, as the app starts.
    RNGoogleSignin: constants({}),
    RNCWebViewModule: {},
    WebSocketModule: listening,
    ImageLoader: {},
  };
  // A module's operations are its prototype's, where Expo looks for them.
  const ready = Object.fromEntries(Object.entries(core).map(([name, operations]) => [name, Object.create(operations)]));
  const find = (name) => ready[name] ?? (modules[name]?.getConstants ? modules[name] : null);

  /** The views of each root, as React last committed them. */
  const roots = {};
  const allOf = (views) => views.flatMap((view) => [view, ...allOf(view.children)]);
  const opened = new Set();
  let dispatch;
  /** An open modal says so, and its content waits for it. */
  function announceModals(views) {
    const modals = allOf(views).filter(({ kind, tag }) => kind === 'RCTModalHostView' && !opened.has(tag));
    modals.forEach(({ tag, handle }) => {
      opened.add(tag);
      later(() => dispatch(handle, 'topShow', { target: tag }));
    });
  }

  const callable = {};
  Object.assign(globalThis, {
    global: globalThis,
    RN$Bridgeless: true,
    RN$registerCallableModule: (name, load) => (callable[name] = load),
    __turboModuleProxy: find,
    nativeModuleProxy: new Proxy({}, { get: (_, name) => find(name) }),
    nativeRuntimeScheduler: {
      unstable_scheduleCallback(_priority, work) {
        const task = {};
        const plan = (step) => {
          task.id = later(() => {
            const rest = step(false);
            if (typeof rest === 'function') plan(rest);
          });
        };
        plan(work);
        return task;
      },
      unstable_cancelCallback: ({ id }) => cancel(id),
      unstable_shouldYield: () => false,
      unstable_requestPaint() {},
      unstable_now: () => Date.now(),
      unstable_getCurrentPriorityLevel: () => 3,
      unstable_ImmediatePriority: 1,
      unstable_UserBlockingPriority: 2,
      unstable_NormalPriority: 3,
      unstable_LowPriority: 4,
      unstable_IdlePriority: 5,
    },
    nativeFabricUIManager: {
      createNode: (tag, kind, _root, props, handle) => ({ tag, kind, props: props ?? {}, handle, children: [] }),
      // The new children are appended afterwards.
      cloneNodeWithNewChildren: (node) => ({ ...node, children: [] }),
      cloneNodeWithNewProps: (node, changed) => ({ ...node, props: { ...node.props, ...changed } }),
      cloneNodeWithNewChildrenAndProps: (node, changed) => ({
        ...node,
        props: { ...node.props, ...changed },
        children: [],
      }),
      createChildSet: () => [],
      appendChild(parent, child) {
        parent.children.push(child);
        return parent;
      },
      appendChildToSet: (views, child) => void views.push(child),
      completeRoot(root, views) {
        roots[root] = views;
        announceModals(views);
      },
      registerEventHandler: (handler) => (dispatch = handler),
      // Without a view to find, a field isn't told that its keyboard goes.
      ...unseen('findShadowNodeByTag_DEPRECATED', 'dispatchCommand'),
      ...unseen('sendAccessibilityEvent', 'setNativeProps', 'setIsJSResponder'),
      unstable_getCurrentEventPriority: () => 2,
      unstable_DefaultEventPriority: 32,
      unstable_DiscreteEventPriority: 2,
      unstable_ContinuousEventPriority: 8,
      unstable_IdleEventPriority: 536870912,
    },
  });

  /** An error that the app catches and logs arrives as text alone, and would leave its stack behind. */
  function reportLoggedErrors() {
    ['log', 'info', 'warn', 'error'].forEach((level) => {
      const write = console[level];
      console[level] = (...parts) => {
        parts.filter((part) => part instanceof Error).forEach(({ stack }) => tell({ report: stack }));
        write(...parts);
      };
    });
  }

  function start() {
    reportLoggedErrors();
    callable.AppRegistry().runApplication('main', { rootTag: 1, initialProps: {}, fabric: true });
  }

  Object.assign($android, {
    alerts,
    views: () => Object.values(roots).flat(),
    allViews: () => allOf(Object.values(roots).flat()),
    dispatch: (...event) => dispatch(...event),
    emit: (module, event, payload) =>
      (find(module) ? callable.RCTDeviceEventEmitter() : modules[module]).emit(event, payload),
    start,
  });
})();
