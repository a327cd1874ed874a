import type { PointData } from 'pixi.js';
import { ManageBasis } from '../../src/core/ManageBasis';
import { SceneType } from '../../src/core/SceneType';
import { stage } from '../../src/engine/Stage';
import { root } from '../../src/engine/ui/UiRoot';
import type { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import { topmost, windows } from './openWindows';
import { type Target, targetsIn } from './targetsIn';

export const CLOSES = /btn_(close|clsoe|back|exit)|UPLEVEL.*btn_getReward/;
/** Rows of a list and cities of a map are alike: so many of them are pressed. */
const ALIKE = 6;
/** So often he comes back to a thing for what lies behind it. */
const PATIENCE = 12;
const MOST_TRIES = 25;

interface Thing {
  times: number;
  leadsTo: string;
}

/** The topmost window, or the scene. */
export const placeNow = () => topmost()?.name ?? SceneType[ManageBasis.SceneManage.CurrSceneID];

/** Finds the way through all windows: what is new comes first, then what leads to it. */
export class Explorer {
  /** By window or scene. */
  readonly known = new Map<string, Map<string, Thing>>();
  private tries = 0;

  constructor(
    private readonly random: () => number,
    private readonly press: (point: PointData | Target, name: string) => Promise<void>,
    private readonly stuck: (top: ComponentBasis) => void,
  ) {}

  async goOn(): Promise<void> {
    const top = topmost();
    const place = placeNow();
    const all = targetsIn(root).filter(({ path }) => !top || path.includes(`/${top.name}`));
    all.sort(() => this.random() - 0.5);
    const things = all.flatMap((target) => {
      const thing = top && CLOSES.test(target.path) ? undefined : this.thingAt(place, target);
      return thing ? [{ target, thing }] : [];
    });
    things.sort((a, b) => a.thing.times - b.thing.times);
    const next = things.find(({ thing }) => this.isWorthPress(thing)) ?? (top ? undefined : things[0]);
    if (next) {
      next.thing.times++;
      await this.press(next.target, next.target.path);
      if (placeNow() !== place) next.thing.leadsTo = placeNow();
    } else if (top) await this.close(top, all);
    else await this.press(this.anywhere(), 'the land');
  }

  private readonly anywhere = () => ({ x: this.random() * stage.width, y: this.random() * stage.height });

  private async close(top: ComponentBasis, all: readonly Target[]): Promise<void> {
    const isBeside = ({ x, y }: PointData) => !top.view || !stage.input.hitPath(x, y).includes(top.view.node);
    const exit = all.find(({ path }) => CLOSES.test(path));
    const turn = this.tries++ % 3;
    if (exit && turn === 0) await this.press(exit, exit.path);
    else if (all.length && turn === 2) await this.press(all[0], all[0].path);
    else await this.press(Array.from({ length: 50 }, this.anywhere).find(isBeside) ?? this.anywhere(), 'beside');
    if (this.tries === MOST_TRIES) this.stuck(top);
    if (!windows().includes(top)) this.tries = 0;
  }

  /** Whether something there, or behind it, has not been pressed yet. */
  private isWorthVisit(place: string, way: readonly string[]): boolean {
    const things = [...(this.known.get(place)?.values() ?? [])];
    return !way.includes(place) && things.some((thing) => this.isWorthPress(thing, [...way, place]));
  }

  private isWorthPress({ times, leadsTo }: Thing, way: readonly string[] = []): boolean {
    return !times || (times < PATIENCE && this.isWorthVisit(leadsTo, way));
  }

  private thingAt(place: string, { path, x, y }: Target): Thing | undefined {
    const things = this.known.get(place) ?? new Map<string, Thing>();
    this.known.set(place, things);
    const kind = `${path.replace(/\d+/g, '#')} at `;
    const key = `${kind}${Math.round(x / 20)} ${Math.round(y / 20)}`;
    if (!things.has(key) && [...things.keys()].filter((one) => one.startsWith(kind)).length < ALIKE)
      things.set(key, { times: 0, leadsTo: '' });
    return things.get(key);
  }
}
