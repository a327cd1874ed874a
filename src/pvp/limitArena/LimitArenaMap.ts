import { BattleConfig } from '../../battle/sim/BattleConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import type { LimitArenaBattleTeam } from './limitArenaRecords';
import { type Point, positionOnWay, type Step } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';

const WAY_POINTS = [0, 1, 2];
const FIGURE_SCALE = 0.6;
const NAME_PLATE_HEIGHT = 80;

interface Walker {
  figure: GameAniBase;
  plate: UiComponent;
}

/**
 * Draws the teams that walk to a berth, which is a position to take and hold in this contest. Where a team is drawn
 * depends only on the time.
 */
export class LimitArenaMap {
  private readonly walkers = new Map<string, Walker>();

  constructor(private readonly map: UiOf<'AcEvent/Leitaimain.com_leitaibg'>) {}

  /** The points of the map through which a team walks, from its starting point to the berth. */
  private wayOf({ from, target: berth }: LimitArenaBattleTeam): Point[] {
    const between = WAY_POINTS.map((i) => `point_${from}_${berth}_${i}`);
    const names = [`lod_birth${from}`, ...between, `lod_xy${berth}`];
    // Some ways do not have all points.
    const places = names.map((name) => (this.map as UiComponent).findChild(name) as Point | null);
    return places.flatMap((place) => (place ? [{ x: place.x, y: place.y }] : []));
  }

  /**
   * Moves the teams that walk to a berth (a position to take and hold); called every frame. Returns the berths at which
   * a fight is shown.
   */
  AtkHeroTimeUP(): Set<string> {
    const berthsWithFights = new Set<string>();
    const { LimitArenaBattleInfo: teams } = LimitTimeArenaData.inst;
    for (const [key, team] of teams) {
      const step = this.stepOf(team);
      const isTripOver = !step || step.phase === 'over';
      if (isTripOver) teams.delete(key);
      else if (step.phase === 'fights') {
        // The berth shows the fight with its own animation.
        berthsWithFights.add(team.target);
        this.remove(key);
      } else this.showWalker(team, step);
    }
    // Also removes teams that the server has sent no longer.
    for (const key of this.walkers.keys()) if (!teams.has(key)) this.remove(key);
    return berthsWithFights;
  }

  /** Where a team is now; null if the map has no way for it. */
  private stepOf(team: LimitArenaBattleTeam): Step | null {
    const way = this.wayOf(team);
    if (way.length <= 1 || !team.beginTime) return null;
    const secondsLeft = team.beginTime / 1000 - CharData.time;
    return positionOnWay(way, numberSetting(Setting.LIMIT_ARENA_TRIP), secondsLeft);
  }

  /** Shows a team at its present position. Before it starts to walk, it stands for a moment. */
  private showWalker(team: LimitArenaBattleTeam, step: Step): void {
    const { figure, plate } = this.AddAtkHero(team);
    figure.position.set(step.x, step.y);
    plate.setXY(step.x, step.y - NAME_PLATE_HEIGHT);
    const behavior = step.phase === 'walks' ? BattleConfig.UNIT_BEHAVIOR_RUN : BattleConfig.UNIT_BEHAVIOR_STAND;
    figure.setData(team.heroId, directionOf(step, step.towards), behavior);
  }

  /** Returns the figure and the name plate of a team. Creates them when it sets out. */
  private AddAtkHero({ keyId, playerUid }: LimitArenaBattleTeam): Walker {
    const knownWalker = this.walkers.get(keyId);
    if (knownWalker) return knownWalker;
    const plate = UiPackage.createComponent('AcEvent/com_heroUI')!;
    const isOwn = playerUid === CharData.playerUid;
    plate.setPivot(0.5, 0.5, true);
    plate.setPage('c_state', isOwn);
    plate.getChild('text_name').text = isOwn ? CharData.charName : '';
    const walker = { figure: new GameAniBase(), plate };
    const shadow = UiPackage.create('Common', 'shadow')!;
    shadow.setPivot(0.5, 0.5, true);
    walker.figure.addChildAt(shadow.node, 0);
    walker.figure.scale.set(FIGURE_SCALE);
    this.map.node.addChild(walker.figure);
    this.map.addChild(plate);
    this.walkers.set(keyId, walker);
    return walker;
  }

  private remove(key: string): void {
    const walker = this.walkers.get(key);
    if (!walker) return;
    this.walkers.delete(key);
    walker.figure.removeFromParent();
    walker.figure.destroy();
    walker.plate.removeFromParent();
    walker.plate.dispose();
  }

  /** Plays the animation at the starting point of a team. */
  showBerthAni(from: string): void {
    const flash = (this.map as UiComponent).findChild(`lod_ani${from}`) as UiMovieClip | null;
    if (!flash) return;
    flash.playOnce();
  }

  clear(): void {
    for (const key of this.walkers.keys()) this.remove(key);
  }
}

/** Direction of a figure in eighths of a turn: 0 is up, then clockwise. */
function directionOf(from: Point, to: Point): number {
  const eighths = Math.round((Math.atan2(to.y - from.y, to.x - from.x) * 4) / Math.PI);
  return (eighths + 10) % 8;
}
