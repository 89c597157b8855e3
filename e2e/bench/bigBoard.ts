import type { Page } from 'playwright-core';
import { asPageCode } from '#desktop/page-script';
import { type Practice, startPractice } from '../../practice/server';
import { startConsole } from '../console';
import { openPage, signIn, usualLogin } from '../steps';

const OPEN_TICKETS = 2000;
/** Every tenth of the many tickets is completed already. */
const TICKETS = 2240;
const STATES = ['課題発生', '未対応', '要人間対応', '実装中', 'レビュー中', '検証中', 'リバート', '完了'];
const WINDOW = { width: 2560, height: 1440 };

export interface BigBoard {
  page: Page;
  /** Moves some tickets to other states, behind the console's back. */
  moveTickets(count: number): void;
  /** Starts the page anew, and gives the milliseconds from the board's reply to the frame that shows it. */
  restart(): Promise<number>;
  /** Reads the board anew, and gives the milliseconds from the reply to the frame that shows it. */
  refresh(): Promise<number>;
}

/** The board's two forms, as its switch names them. */
export type ViewName = 'ボード' | 'リスト';

/** Measures on a console that shows 2,000 open tickets in eight states, in a window where no column collapses. */
export async function onBigBoard<Result>(
  measure: (board: BigBoard) => Promise<Result>,
  view: ViewName = 'ボード',
): Promise<Result> {
  const practice = await startPractice({ bigBoard: TICKETS });
  const moveTickets = gatherTickets(practice);
  const { page, close } = await startConsole({ practice: practice.origin, settings: {} });
  try {
    await page.setViewportSize(WINDOW);
    await page.addInitScript({ content: `${asPageCode(watchPage)}()` });
    await signIn(page, usualLogin(practice));
    await openPage(page, 'ボード');
    await page.getByRole('radio', { name: view }).dispatchEvent('click');
    const restart = () => restartOnBoard(page, practice);
    await restart();
    return await measure({ page, moveTickets, restart, refresh: () => refresh(page) });
  } finally {
    await close();
    await practice.close();
  }
}

/** Leaves the project with eight states in use, and gives the way to move tickets among the open ones. */
function gatherTickets({ world }: Practice): (count: number) => void {
  const project = world.projects.get('pelorin');
  const states = STATES.flatMap((name) => project?.states.find((state) => state.name === name) ?? []);
  const closed = states.at(-1);
  if (!project || !closed || states.length < STATES.length) throw new Error('The practice project lacks a state');
  const tickets = [...world.tickets.values()].filter((ticket) => ticket.projectKey === project.key);
  for (const ticket of tickets) {
    if (!states.some(({ id }) => id === ticket.stateId)) ticket.stateId = closed.id;
  }
  const open = tickets.filter(({ stateId }) => stateId !== closed.id);
  if (open.length < OPEN_TICKETS) throw new Error(`Only ${open.length} tickets are open`);

  let next = 0;
  return (count) => {
    for (let moved = 0; moved < count; moved++) {
      // Steps that share no factor with the numbers of tickets and states reach all of them.
      next += 37;
      const ticket = open[next % open.length];
      const state = states[next % (states.length - 1)];
      if (!ticket || !state) continue;
      project.changeSeq += 1;
      Object.assign(ticket, { stateId: state.id, changeSeq: project.changeSeq, updatedAt: new Date().toISOString() });
    }
  };
}

/** What the watching script leaves on the page's global scope. */
export interface Watched {
  /** From the last board's reply to the frame that showed it; undefined until then. */
  boardDrawn?: number;
  /** The components that React has drawn inside the page area since this was last set to 0. */
  rendered: number;
}

/** Runs in the page before its own scripts: watches replies, frames and React's work from outside. */
function watchPage(): void {
  const scope = globalThis as unknown as Watched & {
    desktopBridge?: { request(channel: string, argument?: unknown): Promise<unknown> };
    __REACT_DEVTOOLS_GLOBAL_HOOK__: unknown;
  };
  scope.rendered = 0;

  /** The board may take several frames; it is drawn with the last one that brought more tickets. */
  function watchFrames(arrived: number, tickets = 0, drawn = 0): void {
    // The reply is worked in before the next frame. A message posted while that is made is heard once it is done.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      const count = document.querySelectorAll('[data-issue]').length;
      if (count > 0 && count === tickets) scope.boardDrawn = drawn;
      else watchFrames(arrived, count, performance.now() - arrived);
    };
    requestAnimationFrame(() => port2.postMessage(null));
  }
  const bridge = scope.desktopBridge;
  if (bridge) {
    scope.desktopBridge = {
      ...bridge,
      async request(channel, argument) {
        const reply = await bridge.request(channel, argument);
        if (channel === 'board:fetch') watchFrames(performance.now());
        return reply;
      },
    };
  }

  interface Fiber {
    tag: number;
    flags: number;
    child: Fiber | null;
    sibling: Fiber | null;
    alternate: Fiber | null;
    stateNode: unknown;
  }
  const COMPONENTS = [0, 11, 14, 15];
  const DREW = 1;
  function count(fiber: Fiber, inside: boolean): void {
    const within = inside || (fiber.stateNode instanceof Element && fiber.stateNode.localName === 'main');
    if (within && COMPONENTS.includes(fiber.tag) && fiber.flags & DREW) scope.rendered += 1;
    // A part that React has passed over still hangs on both trees.
    if (fiber.child === fiber.alternate?.child) return;
    for (let child = fiber.child; child; child = child.sibling) count(child, within);
  }
  scope.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_id: number, root: { current: Fiber }) => count(root.current, false),
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
  };
}

/** Runs a function in the page, also one that has functions of its own. */
export const callInPage = <Argument, Result>(
  page: Page,
  call: (argument: Argument) => Result,
  argument: Argument,
): Promise<Awaited<Result>> => page.evaluate(`${asPageCode(call)}(${JSON.stringify(argument)})`);

/** Gives the milliseconds from the board's reply to the frame that shows it, once the entrances are over. */
async function untilDrawn(page: Page): Promise<number> {
  for (;;) {
    const drawn = await page.evaluate(() => (globalThis as unknown as Watched).boardDrawn);
    await page.waitForTimeout(drawn === undefined ? 50 : 1500);
    if (drawn !== undefined) return drawn;
  }
}

/** The console opens on another page: the board's reply waits until people would see it. */
async function restartOnBoard(page: Page, practice: Practice): Promise<number> {
  const answer = practice.hold('GET /api/projects/pelorin/board');
  await page.reload();
  await openPage(page, 'ボード');
  answer();
  return untilDrawn(page);
}

async function refresh(page: Page): Promise<number> {
  await page.evaluate(() => Object.assign(globalThis, { boardDrawn: undefined, rendered: 0 }));
  // Without the pointer, so that the focus stays where somebody types.
  await page.locator('footer').getByRole('button', { name: '同期' }).dispatchEvent('click');
  return untilDrawn(page);
}
