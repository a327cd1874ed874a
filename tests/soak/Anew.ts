import type { PointData } from 'pixi.js';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx as P } from '../../src/core/PanelManageIdx';
import { root } from '../../src/engine/ui/UiRoot';
import type { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import type { startClient } from './client';
import { settle, topmost, windows } from './openWindows';
import { type Target, targetsIn } from './targetsIn';
import { changes, type Words, wordsIn } from './wordsIn';

/** Until windows have shown what came, and locks have ended. */
export const QUIET = 2500;

export interface Step {
  at: PointData | Target;
  name: string;
}

/** Rows of a list bear the same name. */
export function find({ name, at }: Step): PointData | undefined {
  if (!('path' in at)) return at;
  const far = (one: Target) => Math.hypot(one.x - at.x, one.y - at.y);
  const [nearest] = targetsIn(root)
    .filter(({ path }) => path === name)
    .sort((a, b) => far(a) - far(b));
  return nearest;
}

/** Lines that fly past, what officers say, and dots of what is new until somebody has seen it. */
const PASSES = /com_bulletSc|com_playerhead\d\/(paper|text)$|Bag\/lst_\w+\/[\w.~]+!dot$/;
export const words = (): Words => new Map([...wordsIn(topmost() ?? root)].filter(([path]) => !PASSES.test(path)));

type Show = (id: number, record?: object | null, ...rest: unknown[]) => boolean;
const copyOf = (record?: object | null) =>
  record && Object.assign(Object.create(Object.getPrototypeOf(record) as object) as object, record);

/** Opens the topmost window anew, at the same place. */
export class Anew {
  private readonly panels = ManageBasis.PanelManage as unknown as { showPanel: Show };
  private readonly show = this.panels.showPanel;
  /** How each window was opened: what it is given may be used up. */
  private readonly shown = new Map<number, Parameters<Show>>();
  /** Tabs and rows that were chosen in each open window. */
  private readonly ways = new Map<ComponentBasis, Step[]>();

  constructor(
    private readonly client: Awaited<ReturnType<typeof startClient>>,
    private readonly random: () => number,
  ) {
    this.panels.showPanel = (id, record, ...rest) => {
      this.shown.set(id, [id, copyOf(record), ...rest]);
      return this.show.call(this.panels, id, record, ...rest);
    };
  }

  /** A press that has only changed what the window shows. */
  chose(top: ComponentBasis, step: Step): void {
    this.ways.set(top, [...(this.ways.get(top) ?? []), step]);
  }

  forgetClosed(): void {
    const open = windows();
    for (const one of this.ways.keys()) if (!open.includes(one)) this.ways.delete(one);
  }

  /** What the open window shows otherwise than when it is opened anew, by where it stands. */
  async staleWords(): Promise<Map<string, string>> {
    const top = topmost();
    const way = (top && this.ways.get(top)) ?? [];
    const args = top && this.shown.get(top.panelID);
    // Boxes and prizes come only once.
    if (!args || top.panelID === P.COMMON_MESSAGEBOX || ManageBasis.PanelManage.getPanelData(top.panelID)?.showsPrizes)
      return new Map();
    const open = async () => (await this.open(args, way)) && topmost()?.name === top.name;
    const first = words();
    if (!(await open())) return new Map();
    const second = words();
    if (!(await open())) return new Map();
    const restless = changes(second, words());
    this.ways.set(topmost()!, way);
    return new Map([...changes(first, second)].filter(([path]) => !restless.has(path)));
  }

  /** False when the way is gone. */
  private async open([id, record, ...rest]: Parameters<Show>, way: readonly Step[]): Promise<boolean> {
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
    await client.wait(QUIET);
    return true;
  }
}
