import type { PointData } from 'pixi.js';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { root } from '../../src/engine/ui/UiRoot';
import type { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import type { startClient } from './client';
import { settle, topmost, windows } from './openWindows';
import { type Target, targetsIn } from './targetsIn';
import { changes, type Words, wordsIn } from './wordsIn';

/** Milliseconds until windows show new data and take taps again. */
export const UPDATE_MS = 2500;

export interface Step {
  at: PointData | Target;
  name: string;
}

/**
 * Finds the target of an earlier tap again. Rows of a list have the same name, so the row nearest to the earlier tap is
 * returned.
 */
export function find({ name, at }: Step): PointData | undefined {
  if (!('path' in at)) return at;
  const distanceTo = (one: Target) => Math.hypot(one.x - at.x, one.y - at.y);
  const [nearest] = targetsIn(root)
    .filter(({ path }) => path === name)
    .sort((a, b) => distanceTo(a) - distanceTo(b));
  return nearest;
}

/**
 * Texts that change without a tap: announcements, speeches of officers, and red dots of new items until the player has
 * seen them.
 */
const CHANGES_BY_ITSELF = /com_bulletSc|com_playerhead\d\/(paper|text)$|Bag\/lst_\w+\/[\w.~]+!dot$/;
export const words = (): Words =>
  new Map([...wordsIn(topmost() ?? root)].filter(([path]) => !CHANGES_BY_ITSELF.test(path)));

type Show = (id: number, record?: object | null, ...rest: unknown[]) => boolean;
const copyOf = (record?: object | null) =>
  record && Object.assign(Object.create(Object.getPrototypeOf(record) as object) as object, record);

/** Opens the topmost window again with the same tab and row, to compare what it shows. */
export class WindowReopener {
  private readonly panels = ManageBasis.PanelManage as { showPanel: Show };
  private readonly showPanel = this.panels.showPanel;
  /**
   * Copies of the parameters with which each window was opened, by panel id. The window itself may change the original
   * ones.
   */
  private readonly openedWith = new Map<number, Parameters<Show>>();
  /** Taps that have chosen a tab or row, by window. They are repeated after the window has been opened again. */
  private readonly stepsInWindow = new Map<ComponentBasis, Step[]>();

  constructor(
    private readonly client: Awaited<ReturnType<typeof startClient>>,
    private readonly random: () => number,
  ) {
    this.panels.showPanel = (id, record, ...rest) => {
      this.openedWith.set(id, [id, copyOf(record), ...rest]);
      return this.showPanel.call(this.panels, id, record, ...rest);
    };
  }

  /** Remembers a tap that has only changed the contents of the window, such as a tap on a tab. */
  addStep(top: ComponentBasis, step: Step): void {
    this.stepsInWindow.set(top, [...(this.stepsInWindow.get(top) ?? []), step]);
  }

  forgetClosed(): void {
    const open = windows();
    for (const one of this.stepsInWindow.keys()) if (!open.includes(one)) this.stepsInWindow.delete(one);
  }

  /**
   * Opens the topmost window again. Returns the texts that have changed, by path, except those that change by
   * themselves.
   */
  async staleWords(): Promise<Map<string, string>> {
    const top = topmost();
    const way = (top && this.stepsInWindow.get(top)) ?? [];
    const args = top && this.openedWith.get(top.panelID);
    // Message boxes and rewards cannot be opened a second time.
    if (!args || top.panelID === P.COMMON_MESSAGEBOX || ManageBasis.PanelManage.getPanelData(top.panelID)?.showsPrizes)
      return new Map();
    const open = async () => (await this.reopen(args, way)) && topmost()?.name === top.name;
    const first = words();
    if (!(await open())) return new Map();
    const second = words();
    if (!(await open())) return new Map();
    const changesByItself = changes(second, words());
    this.stepsInWindow.set(topmost()!, way);
    return new Map([...changes(first, second)].filter(([path]) => !changesByItself.has(path)));
  }

  /** Opens the window again and repeats the taps in `way`. Returns false if a tab or row no longer exists. */
  private async reopen([id, record, ...rest]: Parameters<Show>, way: readonly Step[]): Promise<boolean> {
    const { client } = this;
    ManageBasis.PanelManage.hidePanel(id);
    await settle(client.wait);
    this.panels.showPanel(id, copyOf(record), ...rest);
    await settle(client.wait);
    for (const step of way) {
      const target = find(step);
      if (!target) return false;
      await client.tap(target, this.random);
      await settle(client.wait);
    }
    await client.wait(UPDATE_MS);
    return true;
  }
}
