import type { Engine } from './engine';

interface Props {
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

/** A native view, as React creates it. */
export interface ViewNode {
  tag: number;
  /** The type of the native view, for example RCTText. */
  view: string;
  props: Props;
  /** Identifies the view when an event is sent to React. */
  handle: object;
  children: ViewNode[];
}

type Dispatch = (handle: object, event: string, payload: object) => void;

const width = 412;
const height = 892;
const rowHeight = 56;
export const photoSize = { width: 1200, height: 1600 };

/** Non-breaking spaces become normal ones. */
const normalizeSpaces = (text: string) => text.replace(/\s+/g, ' ').trim();

function rawText({ view, props, children }: ViewNode): string {
  if (view === 'RCTRawText') return props.text ?? '';
  return children.map(rawText).join(/Text$/.test(view) ? '' : ' ');
}

export const textOf = (view: ViewNode) => normalizeSpaces(rawText(view));
export const nameOf = (view: ViewNode) => normalizeSpaces(view.props.accessibilityLabel ?? rawText(view));

const isWindow = ({ view }: ViewNode) => view === 'RCTModalHostView';
const isHidden = ({ props }: ViewNode) =>
  props.display === 'none' || props.importantForAccessibility === 'no-hide-descendants';

/**
 * The views that React renders. Finds those that are visible to the user, and sends touch and keyboard events. There is
 * no real layout: all rows have the same height.
 */
export class Screen {
  private rootViews: ViewNode[] = [];
  /** How often React has rendered the screen. */
  frames = 0;
  /** The last state that was reported for each view, by its tag. Without this, events would be sent twice. */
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

  /** Returns the modal window that was opened last, or the page if there is none. Everything below is hidden. */
  findTopWindow(): { window: ViewNode | null; views: ViewNode[] } {
    const windows: ViewNode[] = [];
    // A hidden view is removed from the page, but its modal windows stay open. They only close when their screen is
    // closed.
    const removeHidden = (view: ViewNode, isParentHidden: boolean): ViewNode[] => {
      if (view.view === 'RNSScreen' && view.props.activityState === 0) return [];
      const shownChildren = view.view === 'RNSScreenStack' ? view.children.slice(-1) : view.children;
      const isRemoved = !isWindow(view) && (isParentHidden || isHidden(view));
      const children = shownChildren.flatMap((child) => removeHidden(child, isRemoved));
      if (isWindow(view)) windows.push({ ...view, children });
      return isRemoved || isWindow(view) ? [] : [{ ...view, children }];
    };
    const page = this.rootViews.flatMap((view) => removeHidden(view, false));
    const tagsInOrder = [...this.sentStates.keys()];
    const window = windows.sort((a, b) => tagsInOrder.indexOf(b.tag) - tagsInOrder.indexOf(a.tag))[0] ?? null;
    return { window, views: window ? [window] : page };
  }

  /** All visible views from top to bottom, each with its ancestors. The closest ancestor comes first. */
  *views(): Generator<[view: ViewNode, ancestors: ViewNode[]]> {
    function* walk(view: ViewNode, ancestors: ViewNode[]): Generator<[ViewNode, ViewNode[]]> {
      yield [view, ancestors];
      for (const child of view.children) yield* walk(child, [view, ...ancestors]);
    }
    for (const view of this.findTopWindow().views) yield* walk(view, []);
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

  /** Touches a view. The event goes to its innermost child, and React passes it on to the ancestors. */
  touch(view: ViewNode, timestamp: number): void {
    let innermost = view;
    for (let child: ViewNode | undefined = view; child; ) {
      innermost = child;
      child = innermost.children.find(
        ({ view, props }) => view !== 'RCTRawText' && props.pointerEvents !== 'none',
      );
    }
    const touchPoint = {
      target: innermost.tag,
      identifier: 0,
      pageX: 50,
      pageY: 110,
      locationX: 5,
      locationY: 5,
    };
    const start = { ...touchPoint, timestamp };
    const end = { ...touchPoint, timestamp: timestamp + 60 };
    this.sendEvent(innermost, 'topTouchStart', { ...start, touches: [start], changedTouches: [start] });
    this.sendEvent(innermost, 'topTouchEnd', { ...end, touches: [], changedTouches: [end] });
  }

  /**
   * Sends the events that follow a new frame: the layout of changed views, and that a window, an image or the camera is
   * ready.
   */
  private sendFrameEvents(): void {
    const sendOnce = (view: ViewNode, state: string, event: string, payload?: object) => {
      if (this.sentStates.get(view.tag) === state) return;
      this.sentStates.set(view.tag, state);
      if (event) this.sendEvent(view, event, payload);
    };
    const walk = (view: ViewNode, row: number) => {
      if (isWindow(view)) sendOnce(view, 'open', 'topShow');
      else if (/ExpoCamera/.test(view.view)) sendOnce(view, 'ready', 'topCameraReady');
      else if (view.view === 'RCTImageView') sendOnce(view, 'loaded', 'topLoad', { source: photoSize });
      else if (view.view === 'RNCSafeAreaProvider') {
        const insets = { top: 24, bottom: 24, left: 0, right: 0 };
        sendOnce(view, 'insets', 'topInsetsChange', { insets, frame: { x: 0, y: 0, width, height } });
      } else if (view.props.onLayout) {
        const size = this.sizeOf(view);
        const layout = { x: 0, y: row * rowHeight, ...size };
        sendOnce(view, JSON.stringify(layout), 'topLayout', { target: view.tag, layout });
      }
      view.children.forEach(walk);
    };
    this.rootViews.forEach(walk);
    // The keyboard closes when its text field is removed.
    const containsFocus = (view: ViewNode): boolean =>
      view.tag === this.focused?.tag || view.children.some(containsFocus);
    if (this.focused && !this.rootViews.some(containsFocus)) this.focus(null);
  }

  private sizeOf({ view, children }: ViewNode) {
    const isScrollView = /ScrollView$/.test(view);
    return { width, height: isScrollView ? height : Math.max(1, children.length) * rowHeight };
  }

  private createUiManager(): object {
    const copy = (view: ViewNode, changes: Partial<ViewNode>): ViewNode => ({ ...view, ...changes });
    const mergeProps = (view: ViewNode, props: Props) => ({ ...view.props, ...props });
    const implemented = {
      createNode: (
        tag: number,
        view: string,
        _root: number,
        props: Props | null,
        handle: object,
      ): ViewNode => ({
        tag,
        view,
        props: props ?? {},
        handle,
        children: [],
      }),
      cloneNode: (view: ViewNode) => copy(view, {}),
      cloneNodeWithNewChildren: (view: ViewNode, children: ViewNode[] = []) => copy(view, { children }),
      cloneNodeWithNewProps: (view: ViewNode, props: Props) => copy(view, { props: mergeProps(view, props) }),
      cloneNodeWithNewChildrenAndProps: (view: ViewNode, ...changes: [Props] | [ViewNode[], Props]) => {
        const [children, props] = changes.length === 1 ? [[], changes[0]] : changes;
        return copy(view, { children, props: mergeProps(view, props) });
      },
      createChildSet: (): ViewNode[] => [],
      appendChild: (parent: ViewNode, child: ViewNode) => {
        parent.children.push(child);
        return parent;
      },
      appendChildToSet: (set: ViewNode[], child: ViewNode) => void set.push(child),
      completeRoot: (_root: number, set: ViewNode[]) => {
        this.rootViews = set;
        this.frames += 1;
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
    return new Proxy(implemented, { get: (names, name) => Reflect.get(names, name) ?? (() => {}) });
  }

  /** Functions that return the position and size of a view. */
  createDomModule(): object {
    const getBox = (view: ViewNode) => [0, 100, this.sizeOf(view).width, this.sizeOf(view).height];
    return {
      getBoundingClientRect: getBox,
      measureInWindow: (view: ViewNode, callback: (...box: number[]) => void) => callback(...getBox(view)),
      measure: (view: ViewNode, callback: (...box: number[]) => void) => callback(...getBox(view), 0, 100),
    };
  }

  /** Runs React's tasks one by one. */
  private createScheduler(): object {
    type Work = (isLate: boolean) => Work | undefined;
    const run = (task: { work: Work | null }) => {
      const { work } = task;
      task.work = null;
      const remainingWork = work?.(false);
      if (typeof remainingWork !== 'function') return;
      task.work = remainingWork;
      run(task);
    };
    return {
      unstable_scheduleCallback: (_priority: number, work: Work) => {
        const task = { work };
        setImmediate(() => this.engine.call(() => run(task)));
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
