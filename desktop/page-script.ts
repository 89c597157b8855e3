import { joinBridge } from './page-bridge';
import { guardPage, isTextField, keyName, type PageSettings } from './page-guards';
import { drawMenu } from './page-menu';
import { paintFirst } from './window-colour';

/**
 * A function as text that can run in the page. It may use its arguments and the page, but nothing of this program.
 * The tools that run and build this program give functions their names through a helper, which the page lacks.
 */
export const asPageCode = (call: (...given: never[]) => unknown): string => `((__name) => ${call})((called) => called)`;

/** What runs in every page and frame of the window before their own scripts. */
export function startScript(wire: string, origin: string, settings: PageSettings): string {
  return `(() => {
    const bridge = ${asPageCode(joinBridge)}(${JSON.stringify(wire)}, ${JSON.stringify(origin)});
    if (!bridge) return;
    ${asPageCode(paintFirst)}(${JSON.stringify(settings)});
    const keyName = ${asPageCode(keyName)};
    const isTextField = ${asPageCode(isTextField)};
    ${asPageCode(guardPage)}(bridge, ${JSON.stringify(settings)}, keyName, isTextField);
    ${asPageCode(drawMenu)}(bridge, keyName, isTextField);
    globalThis.desktopBridge = bridge;
  })();`;
}
