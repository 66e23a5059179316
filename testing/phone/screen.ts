import type { Engine } from './engine';

interface ViewProps {
  accessibilityLabel?: string;
  accessibilityState?: { disabled?: boolean; checked?: boolean; selected?: boolean };
  importantForAccessibility?: string;
  activityState?: number;
  display?: string;
  pointerEvents?: string;
  text?: string;
  onClick?: boolean;
  onLayout?: boolean;
}

/** A native view that React has created. */
export interface ViewNode {
  tag: number;
  /** The type of the native view, for example RCTText. */
  view: string;
  props: ViewProps;
  /** React uses this object to identify the view in events. */
  handle: object;
  children: ViewNode[];
}

type Dispatch = (handle: object, event: string, payload: object) => void;

const screenWidth = 412;
const screenHeight = 892;
const rowHeight = 56;
export const cameraPhotoSize = { width: 1200, height: 1600 };

/** Replaces line breaks and non-breaking spaces with normal spaces. */
const normalizeSpaces = (text: string) => text.replace(/\s+/g, ' ').trim();

function rawText({ view, props, children }: ViewNode): string {
  if (view === 'RCTRawText') return props.text ?? '';
  return children.map(rawText).join(/Text$/.test(view) ? '' : ' ');
}

export const getViewText = (view: ViewNode) => normalizeSpaces(rawText(view));
export const getViewName = (view: ViewNode) =>
  normalizeSpaces(view.props.accessibilityLabel ?? rawText(view));

const isModalWindow = ({ view }: ViewNode) => view === 'RCTModalHostView';
const isHidden = ({ props }: ViewNode) =>
  props.display === 'none' || props.importantForAccessibility === 'no-hide-descendants';

/** Simulates the phone's screen: finds visible elements, and sends touch and keyboard events. */
export class Screen {
  private rootViews: ViewNode[] = [];
  /** How often React has rendered the screen. */
  frameCount = 0;
  /** The last event that was sent for each view. Prevents duplicate events. */
  private readonly sentStates = new Map<number, string>();
  private dispatch: Dispatch = () => {};
  /** The text field that has the keyboard focus, or null. */
  private focused: ViewNode | null = null;
  private inputCount = 0;

  constructor(
    private readonly engine: Engine,
    private readonly onKeyboardChange: (isOpen: boolean) => void,
  ) {
    const { global } = engine;
    global.nativeFabricUIManager = this.createUiManager();
    global.nativeRuntimeScheduler = this.createScheduler();
    global.__nativeComponentRegistry__hasComponent = () => true;
  }

  sendEvent(view: ViewNode, event: string, payload: object = {}): void {
    this.engine.call(() => this.dispatch(view.handle, event, this.engine.toScript(payload) as object));
  }

  /** Returns the dialog that was opened last, or the page if no dialog is open. */
  findTopWindow(): { window: ViewNode | null; views: ViewNode[] } {
    const windows: ViewNode[] = [];
    // Removes hidden views from the page. Open dialogs are kept.
    const removeHidden = (view: ViewNode, isParentHidden: boolean): ViewNode[] => {
      if (view.view === 'RNSScreen' && view.props.activityState === 0) return [];
      const shownChildren = view.view === 'RNSScreenStack' ? view.children.slice(-1) : view.children;
      const isRemoved = !isModalWindow(view) && (isParentHidden || isHidden(view));
      const children = shownChildren.flatMap((child) => removeHidden(child, isRemoved));
      if (isModalWindow(view)) windows.push({ ...view, children });
      return isRemoved || isModalWindow(view) ? [] : [{ ...view, children }];
    };
    const pageViews = this.rootViews.flatMap((view) => removeHidden(view, false));
    const tagsInOpeningOrder = [...this.sentStates.keys()];
    const window =
      windows.sort((a, b) => tagsInOpeningOrder.indexOf(b.tag) - tagsInOpeningOrder.indexOf(a.tag))[0] ??
      null;
    return { window, views: window ? [window] : pageViews };
  }

  /** Returns all visible views from top to bottom, each with its parent views. */
  *views(): Generator<[view: ViewNode, ancestors: ViewNode[]]> {
    function* walkViewTree(view: ViewNode, ancestors: ViewNode[]): Generator<[ViewNode, ViewNode[]]> {
      yield [view, ancestors];
      for (const child of view.children) yield* walkViewTree(child, [view, ...ancestors]);
    }
    for (const view of this.findTopWindow().views) yield* walkViewTree(view, []);
  }

  type(field: ViewNode, text: string): void {
    this.focus(field);
    this.inputCount += 1;
    this.sendEvent(field, 'topChange', { text, eventCount: this.inputCount });
  }

  get keyboardIsOpen(): boolean {
    return this.focused !== null;
  }

  focus(field: ViewNode | null): void {
    if (field?.tag === this.focused?.tag) return;
    if (this.focused) this.sendEvent(this.focused, 'topBlur', { target: this.focused.tag });
    if (field) this.sendEvent(field, 'topFocus', { target: field.tag });
    this.focused = field;
    this.onKeyboardChange(field !== null);
  }

  /** Sends a touch event to the innermost child of a view. */
  touch(view: ViewNode, timestamp: number): void {
    let innermostView = view;
    for (let child: ViewNode | undefined = view; child; ) {
      innermostView = child;
      child = innermostView.children.find(
        ({ view, props }) => view !== 'RCTRawText' && props.pointerEvents !== 'none',
      );
    }
    const touchPoint = {
      target: innermostView.tag,
      identifier: 0,
      pageX: 50,
      pageY: 110,
      locationX: 5,
      locationY: 5,
    };
    const touchStart = { ...touchPoint, timestamp };
    const touchEnd = { ...touchPoint, timestamp: timestamp + 60 };
    this.sendEvent(innermostView, 'topTouchStart', {
      ...touchStart,
      touches: [touchStart],
      changedTouches: [touchStart],
    });
    this.sendEvent(innermostView, 'topTouchEnd', { ...touchEnd, touches: [], changedTouches: [touchEnd] });
  }

  /** After each render, tells the app which views have changed and which images are loaded. */
  private sendFrameEvents(): void {
    const sendStateOnce = (view: ViewNode, state: string, event: string, payload?: object) => {
      if (this.sentStates.get(view.tag) === state) return;
      this.sentStates.set(view.tag, state);
      if (event) this.sendEvent(view, event, payload);
    };
    const walkViewTree = (view: ViewNode, row: number) => {
      if (isModalWindow(view)) sendStateOnce(view, 'open', 'topShow');
      else if (/ExpoCamera/.test(view.view)) sendStateOnce(view, 'ready', 'topCameraReady');
      else if (view.view === 'RCTImageView')
        sendStateOnce(view, 'loaded', 'topLoad', { source: cameraPhotoSize });
      else if (view.view === 'RNCSafeAreaProvider') {
        const insets = { top: 24, bottom: 24, left: 0, right: 0 };
        sendStateOnce(view, 'insets', 'topInsetsChange', {
          insets,
          frame: { x: 0, y: 0, width: screenWidth, height: screenHeight },
        });
      } else if (view.props.onLayout) {
        const viewSize = this.sizeOf(view);
        const layout = { x: 0, y: row * rowHeight, ...viewSize };
        sendStateOnce(view, JSON.stringify(layout), 'topLayout', { target: view.tag, layout });
      }
      view.children.forEach(walkViewTree);
    };
    this.rootViews.forEach(walkViewTree);
    // The keyboard closes when the selected text field is removed.
    const containsFocus = (view: ViewNode): boolean =>
      view.tag === this.focused?.tag || view.children.some(containsFocus);
    if (this.focused && !this.rootViews.some(containsFocus)) this.focus(null);
  }

  private sizeOf({ view, children }: ViewNode) {
    const isScrollView = /ScrollView$/.test(view);
    return {
      width: screenWidth,
      height: isScrollView ? screenHeight : Math.max(1, children.length) * rowHeight,
    };
  }

  private createUiManager(): object {
    const copyView = (view: ViewNode, changes: Partial<ViewNode>): ViewNode => ({ ...view, ...changes });
    const mergeProps = (view: ViewNode, props: ViewProps) => ({ ...view.props, ...props });
    const uiManager = {
      createNode: (
        tag: number,
        view: string,
        _root: number,
        props: ViewProps | null,
        handle: object,
      ): ViewNode => ({
        tag,
        view,
        props: props ?? {},
        handle,
        children: [],
      }),
      cloneNode: (view: ViewNode) => copyView(view, {}),
      cloneNodeWithNewChildren: (view: ViewNode, children: ViewNode[] = []) => copyView(view, { children }),
      cloneNodeWithNewProps: (view: ViewNode, props: ViewProps) =>
        copyView(view, { props: mergeProps(view, props) }),
      cloneNodeWithNewChildrenAndProps: (
        view: ViewNode,
        ...changes: [ViewProps] | [ViewNode[], ViewProps]
      ) => {
        const [children, props] = changes.length === 1 ? [[], changes[0]] : changes;
        return copyView(view, { children, props: mergeProps(view, props) });
      },
      createChildSet: (): ViewNode[] => [],
      appendChild: (parent: ViewNode, child: ViewNode) => {
        parent.children.push(child);
        return parent;
      },
      appendChildToSet: (set: ViewNode[], child: ViewNode) => void set.push(child),
      completeRoot: (_root: number, set: ViewNode[]) => {
        this.rootViews = set;
        this.frameCount += 1;
        setImmediate(() => this.rootViews === set && this.sendFrameEvents());
      },
      registerEventHandler: (dispatch: Dispatch) => {
        this.dispatch = dispatch;
      },
      dispatchCommand: (view: ViewNode, command: string) => {
        if (command === 'focus') setImmediate(() => this.focus(view));
        if (command === 'blur') setImmediate(() => this.focus(null));
      },
      unstable_DiscreteEventPriority: 2,
      unstable_ContinuousEventPriority: 8,
      unstable_DefaultEventPriority: 32,
      unstable_IdleEventPriority: 268_435_456,
      unstable_getCurrentEventPriority: () => 2,
    };
    return new Proxy(uiManager, { get: (names, name) => Reflect.get(names, name) ?? (() => {}) });
  }

  /** Creates functions that return the position and size of a view. */
  createDomModule(): object {
    const getBox = (view: ViewNode) => [0, 100, this.sizeOf(view).width, this.sizeOf(view).height];
    return {
      getBoundingClientRect: getBox,
      measureInWindow: (view: ViewNode, callback: (...box: number[]) => void) => callback(...getBox(view)),
      measure: (view: ViewNode, callback: (...box: number[]) => void) => callback(...getBox(view), 0, 100),
    };
  }

  /** Creates a scheduler that runs React's tasks one after another. */
  private createScheduler(): object {
    type Work = (isLate: boolean) => Work | undefined;
    const runTask = (task: { work: Work | null }) => {
      const { work } = task;
      task.work = null;
      const remainingWork = work?.(false);
      if (typeof remainingWork !== 'function') return;
      task.work = remainingWork;
      runTask(task);
    };
    return {
      unstable_scheduleCallback: (_priority: number, work: Work) => {
        const task = { work };
        setImmediate(() => this.engine.call(() => runTask(task)));
        return task;
      },
      unstable_cancelCallback: (task: { work: Work | null }) => {
        task.work = null;
      },
      unstable_shouldYield: () => false,
      unstable_requestPaint() {},
      unstable_now: () => performance.now(),
      unstable_getCurrentPriorityLevel: () => 3,
      unstable_ImmediatePriority: 1,
      unstable_UserBlockingPriority: 2,
      unstable_NormalPriority: 3,
      unstable_LowPriority: 4,
      unstable_IdlePriority: 5,
    };
  }
}
