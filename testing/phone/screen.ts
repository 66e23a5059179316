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

/** A view as React hands it to the phone. */
export interface Drawn {
  tag: number;
  view: string;
  props: Props;
  /** Names the view to React when something happens to it. */
  handle: object;
  children: Drawn[];
}

type Dispatch = (handle: object, event: string, payload: object) => void;

const width = 412;
const height = 892;
const rowHeight = 56;
export const photoSize = { width: 1200, height: 1600 };

/** Spaces that no line may break at look like any other. */
const plain = (text: string) => text.replace(/\s+/g, ' ').trim();

function rawText({ view, props, children }: Drawn): string {
  if (view === 'RCTRawText') return props.text ?? '';
  return children.map(rawText).join(/Text$/.test(view) ? '' : ' ');
}

export const textOf = (view: Drawn) => plain(rawText(view));
export const nameOf = (view: Drawn) => plain(view.props.accessibilityLabel ?? rawText(view));

const isWindow = ({ view }: Drawn) => view === 'RCTModalHostView';
const isHidden = ({ props }: Drawn) =>
  props.display === 'none' || props.importantForAccessibility === 'no-hide-descendants';

/** What React draws, and what a person sees and reaches of it. It knows no places: every row is as high as the next. */
export class Screen {
  private drawn: Drawn[] = [];
  /** How often React has handed over a frame. */
  frames = 0;
  /** Told already, by the view's tag: its size, or that it is there. */
  private readonly told = new Map<number, string>();
  private dispatch: Dispatch = () => {};
  /** The field that the keyboard writes into. */
  private focused: Drawn | null = null;
  private typed = 0;

  constructor(
    private readonly engine: Engine,
    private readonly onKeyboard: (open: boolean) => void,
  ) {
    const { global } = engine;
    global.nativeFabricUIManager = this.manager();
    global.nativeRuntimeScheduler = this.scheduler();
    global.__nativeComponentRegistry__hasComponent = () => true;
  }

  tell(view: Drawn, event: string, payload: object = {}): void {
    this.engine.call(() => this.dispatch(view.handle, event, this.engine.toScript(payload) as object));
  }

  /** The window on top: a sheet that was opened last hides the page and the sheets before it. */
  top(): { window: Drawn | null; views: Drawn[] } {
    const windows: Drawn[] = [];
    // What is not displayed loses its place on the page, but a sheet's window stays open. Only leaving a screen takes
    // its windows along.
    const cut = (view: Drawn, hidden: boolean): Drawn[] => {
      if (view.view === 'RNSScreen' && view.props.activityState === 0) return [];
      const inside = view.view === 'RNSScreenStack' ? view.children.slice(-1) : view.children;
      const gone = !isWindow(view) && (hidden || isHidden(view));
      const children = inside.flatMap((child) => cut(child, gone));
      if (isWindow(view)) windows.push({ ...view, children });
      return gone || isWindow(view) ? [] : [{ ...view, children }];
    };
    const page = this.drawn.flatMap((view) => cut(view, false));
    const opened = [...this.told.keys()];
    const window = windows.sort((a, b) => opened.indexOf(b.tag) - opened.indexOf(a.tag))[0] ?? null;
    return { window, views: window ? [window] : page };
  }

  /** Everything within reach, from the outside in, each with what it lies in. */
  *views(): Generator<[view: Drawn, around: Drawn[]]> {
    function* walk(view: Drawn, around: Drawn[]): Generator<[Drawn, Drawn[]]> {
      yield [view, around];
      for (const child of view.children) yield* walk(child, [view, ...around]);
    }
    for (const view of this.top().views) yield* walk(view, []);
  }

  type(field: Drawn, text: string): void {
    this.focus(field);
    this.typed += 1;
    this.tell(field, 'topChange', { text, eventCount: this.typed });
  }

  get keyboardIsOpen(): boolean {
    return this.focused !== null;
  }

  focus(field: Drawn | null): void {
    if (field?.tag === this.focused?.tag) return;
    if (this.focused) this.tell(this.focused, 'topBlur', { target: this.focused.tag });
    if (field) this.tell(field, 'topFocus', { target: field.tag });
    this.focused = field;
    this.onKeyboard(field !== null);
  }

  /** The innermost view under a finger, which everything around it hears of. */
  touch(view: Drawn, at: number): void {
    let inner = view;
    for (let next: Drawn | undefined = view; next; ) {
      inner = next;
      next = inner.children.find(
        ({ view, props }) => view !== 'RCTRawText' && props.pointerEvents !== 'none',
      );
    }
    const finger = { target: inner.tag, identifier: 0, pageX: 50, pageY: 110, locationX: 5, locationY: 5 };
    const start = { ...finger, timestamp: at };
    const end = { ...finger, timestamp: at + 60 };
    this.tell(inner, 'topTouchStart', { ...start, touches: [start], changedTouches: [start] });
    this.tell(inner, 'topTouchEnd', { ...end, touches: [], changedTouches: [end] });
  }

  /** What a phone tells after a frame: the size of what is new, and that a screen or the camera is there. */
  private settle(): void {
    const once = (view: Drawn, fact: string, event: string, payload?: object) => {
      if (this.told.get(view.tag) === fact) return;
      this.told.set(view.tag, fact);
      if (event) this.tell(view, event, payload);
    };
    const walk = (view: Drawn, row: number) => {
      if (isWindow(view)) once(view, 'open', 'topShow');
      else if (/ExpoCamera/.test(view.view)) once(view, 'ready', 'topCameraReady');
      else if (view.view === 'RCTImageView') once(view, 'loaded', 'topLoad', { source: photoSize });
      else if (view.view === 'RNCSafeAreaProvider') {
        const insets = { top: 24, bottom: 24, left: 0, right: 0 };
        once(view, 'insets', 'topInsetsChange', { insets, frame: { x: 0, y: 0, width, height } });
      } else if (view.props.onLayout) {
        const size = this.sizeOf(view);
        const layout = { x: 0, y: row * rowHeight, ...size };
        once(view, JSON.stringify(layout), 'topLayout', { target: view.tag, layout });
      }
      view.children.forEach(walk);
    };
    this.drawn.forEach(walk);
    // A field that goes takes the keyboard along.
    const holds = (view: Drawn): boolean => view.tag === this.focused?.tag || view.children.some(holds);
    if (this.focused && !this.drawn.some(holds)) this.focus(null);
  }

  private sizeOf({ view, children }: Drawn) {
    const scrolls = /ScrollView$/.test(view);
    return { width, height: scrolls ? height : Math.max(1, children.length) * rowHeight };
  }

  private manager(): object {
    const copy = (view: Drawn, changes: Partial<Drawn>): Drawn => ({ ...view, ...changes });
    const mixed = (view: Drawn, props: Props) => ({ ...view.props, ...props });
    const known = {
      createNode: (tag: number, view: string, _root: number, props: Props | null, handle: object): Drawn => ({
        tag,
        view,
        props: props ?? {},
        handle,
        children: [],
      }),
      cloneNode: (view: Drawn) => copy(view, {}),
      cloneNodeWithNewChildren: (view: Drawn, children: Drawn[] = []) => copy(view, { children }),
      cloneNodeWithNewProps: (view: Drawn, props: Props) => copy(view, { props: mixed(view, props) }),
      cloneNodeWithNewChildrenAndProps: (view: Drawn, ...changes: [Props] | [Drawn[], Props]) => {
        const [children, props] = changes.length === 1 ? [[], changes[0]] : changes;
        return copy(view, { children, props: mixed(view, props) });
      },
      createChildSet: (): Drawn[] => [],
      appendChild: (parent: Drawn, child: Drawn) => {
        parent.children.push(child);
        return parent;
      },
      appendChildToSet: (set: Drawn[], child: Drawn) => void set.push(child),
      completeRoot: (_root: number, set: Drawn[]) => {
        this.drawn = set;
        this.frames += 1;
        setImmediate(() => this.drawn === set && this.settle());
      },
      registerEventHandler: (dispatch: Dispatch) => {
        this.dispatch = dispatch;
      },
      dispatchCommand: (view: Drawn, command: string) => {
        if (command === 'focus') setImmediate(() => this.focus(view));
        if (command === 'blur') setImmediate(() => this.focus(null));
      },
      unstable_DiscreteEventPriority: 2,
      unstable_ContinuousEventPriority: 8,
      unstable_DefaultEventPriority: 32,
      unstable_IdleEventPriority: 268_435_456,
      unstable_getCurrentEventPriority: () => 2,
    };
    return new Proxy(known, { get: (names, name) => Reflect.get(names, name) ?? (() => {}) });
  }

  /** Where things are, for scripts that ask. */
  places(): object {
    const boxOf = (view: Drawn) => [0, 100, this.sizeOf(view).width, this.sizeOf(view).height];
    return {
      getBoundingClientRect: boxOf,
      measureInWindow: (view: Drawn, answer: (...box: number[]) => void) => answer(...boxOf(view)),
      measure: (view: Drawn, answer: (...box: number[]) => void) => answer(...boxOf(view), 0, 100),
    };
  }

  /** React's work, one piece a turn. */
  private scheduler(): object {
    type Work = (late: boolean) => Work | undefined;
    const run = (task: { work: Work | null }) => {
      const { work } = task;
      task.work = null;
      const rest = work?.(false);
      if (typeof rest !== 'function') return;
      task.work = rest;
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
