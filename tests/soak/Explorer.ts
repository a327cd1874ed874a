import type { PointData } from 'pixi.js';
import { ManageBasis } from '../../src/core/ManageBasis';
import { SceneType } from '../../src/core/SceneType';
import { stage } from '../../src/engine/Stage';
import { root } from '../../src/engine/ui/UiRoot';
import type { ComponentBasis } from '../../src/ui/framework/ComponentBasis';
import { topmost, windows } from './openWindows';
import { type Target, targetsIn } from './targetsIn';

export const CLOSE_BUTTONS = /btn_(close|clsoe|back|exit)|UPLEVEL.*btn_getReward/;
/** Rows of a list and cities of a map are alike, so only this many of a kind are pressed. */
const TARGETS_OF_A_KIND = 6;
/** How often a target may be pressed again because it leads to targets that were not pressed yet. */
const MOST_REVISITS = 12;
const MOST_TRIES = 25;

interface KnownTarget {
  presses: number;
  leadsTo: string;
}

/** The name of the topmost window, or of the scene if no window is open. */
export const placeNow = () => topmost()?.name ?? SceneType[ManageBasis.SceneManage.CurrSceneID];

/**
 * Taps everything in all windows. Targets that were never pressed come first, then targets that lead to windows with
 * such targets.
 */
export class Explorer {
  /** Known targets by window or scene. */
  readonly knownTargets = new Map<string, Map<string, KnownTarget>>();
  private tries = 0;

  constructor(
    private readonly random: () => number,
    private readonly press: (point: PointData | Target, name: string) => Promise<void>,
    private readonly stuck: (top: ComponentBasis) => void,
  ) {}

  async pressNext(): Promise<void> {
    const top = topmost();
    const place = placeNow();
    const targets = targetsIn(root).filter(({ path }) => !top || path.includes(`/${top.name}`));
    targets.sort(() => this.random() - 0.5);
    const things = targets.flatMap((target) => {
      const thing = top && CLOSE_BUTTONS.test(target.path) ? undefined : this.knownTargetAt(place, target);
      return thing ? [{ target, thing }] : [];
    });
    things.sort((a, b) => a.thing.presses - b.thing.presses);
    const best = things.find(({ thing }) => this.isWorthPress(thing)) ?? (top ? undefined : things[0]);
    if (best) {
      best.thing.presses++;
      await this.press(best.target, best.target.path);
      if (placeNow() !== place) best.thing.leadsTo = placeNow();
    } else if (top) await this.close(top, targets);
    else await this.press(this.anywhere(), 'the ground');
  }

  private readonly anywhere = () => ({ x: this.random() * stage.width, y: this.random() * stage.height });

  private async close(top: ComponentBasis, all: readonly Target[]): Promise<void> {
    const isBeside = ({ x, y }: PointData) => !top.view || !stage.input.hitPath(x, y).includes(top.view.node);
    const exit = all.find(({ path }) => CLOSE_BUTTONS.test(path));
    const turn = this.tries++ % 3;
    if (exit && turn === 0) await this.press(exit, exit.path);
    else if (all.length && turn === 2) await this.press(all[0], all[0].path);
    else await this.press(Array.from({ length: 50 }, this.anywhere).find(isBeside) ?? this.anywhere(), 'beside');
    if (this.tries === MOST_TRIES) this.stuck(top);
    if (!windows().includes(top)) this.tries = 0;
  }

  /**
   * Whether this window or scene, or one to which its targets lead, has a target that was not pressed yet. `way` has
   * the places that are being checked already, so that circular links end.
   */
  private isWorthVisit(place: string, way: readonly string[]): boolean {
    const things = [...(this.knownTargets.get(place)?.values() ?? [])];
    return !way.includes(place) && things.some((thing) => this.isWorthPress(thing, [...way, place]));
  }

  private isWorthPress({ presses: times, leadsTo }: KnownTarget, way: readonly string[] = []): boolean {
    return !times || (times < MOST_REVISITS && this.isWorthVisit(leadsTo, way));
  }

  private knownTargetAt(place: string, { path, x, y }: Target): KnownTarget | undefined {
    const things = this.knownTargets.get(place) ?? new Map<string, KnownTarget>();
    this.knownTargets.set(place, things);
    const kind = `${path.replace(/\d+/g, '#')} at `;
    const key = `${kind}${Math.round(x / 20)} ${Math.round(y / 20)}`;
    if (!things.has(key) && [...things.keys()].filter((one) => one.startsWith(kind)).length < TARGETS_OF_A_KIND)
      things.set(key, { presses: 0, leadsTo: '' });
    return things.get(key);
  }
}
