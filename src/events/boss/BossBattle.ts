import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleText } from '../../battle/view/BattleText';
import { BattleTextPlay } from '../../battle/view/BattleTextPlay';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { clamp } from '../../engine/clamp';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { directionOf } from '../../fieldmap/marches/Figure';
import { direction } from '../../fieldmap/marches/ways';
import { BossFigure } from './BossFigure';
import { type WorldBossBattleTeam, WorldBossData } from '../WorldBossData';
import { WorldBossHero } from './WorldBossHero';

// The fight against the world boss on the screen. All players attack him at the same time. In each attack, a hero runs
// to one of nine places beside the boss, strikes him for some seconds, and then falls, unless he has killed the boss.
//
// `add` begins an attack. `update` runs in each frame and shows all attacks at their current moment. The boss himself
// is a `BossFigure`.

/** Number of places around the boss from which heroes strike him. */
const ATTACK_PLACES = 9;
const PLACES_PER_ROW = 3;
/** Distance between the damage numbers of two places in a row. */
const DAMAGE_SPACING = 130;
const NO_PLACE = -1;
/** Seconds between two blows. Each blow shows a part of the damage. */
const SECONDS_BETWEEN_BLOWS = 0.8;
const BLOWS_PER_ATTACK = 3;

/** Animation of the boss and of all heroes who attack him. */
export class BossBattle {
  /** Whether the heroes of other players are hidden. */
  hidesOthers = false;
  readonly boss: BossFigure;
  /** Heroes on the screen, by the id of their player. */
  private readonly heroes = new Map<number, WorldBossHero>();
  private readonly unusedHeroes: WorldBossHero[] = [];
  private readonly heroesPerPlace = new Array<number>(ATTACK_PLACES).fill(0);
  /** Place from which the player's own hero attacks. */
  private ownPlace = NO_PLACE;

  constructor(
    private readonly view: UiOf<'AcEvent/BOSS.com_battle'>,
    /** Called when the player's own attack is over and his hero lies on the ground. */
    private readonly onOwnDefeat: () => void,
  ) {
    this.boss = new BossFigure(view);
  }

  /** Sends a player's hero to the boss. */
  add(attack: WorldBossBattleTeam): void {
    const { playerUid } = attack;
    if (!this.boss.isThere || !this.hasRoomFor(attack)) return;
    const isOwn = playerUid === CharData.playerUid;
    const place = this.emptiestPlace();
    // A player who attacks again keeps his hero, who starts anew from another place.
    const existing = this.heroes.get(playerUid);
    if (existing) this.heroesPerPlace[existing.PosIdx]--;
    const hero = existing ?? this.unusedHeroes.pop() ?? new WorldBossHero();
    hero.setData(attack);
    hero.PosIdx = place;
    hero.sortingOrder = place + 1;
    hero.atkNum = 0;
    this.heroesPerPlace[place]++;
    if (isOwn) this.ownPlace = place;
    this.heroes.set(playerUid, hero);
    this.view.addChild(hero);
  }

  /** When too many heroes are on the screen, only the player's own and the one who kills the boss are added. */
  private hasRoomFor({ playerUid, win: hasKilledBoss }: WorldBossBattleTeam): boolean {
    const isCrowded = this.heroes.size >= numberSetting(Setting.BOSS_ATTACKERS);
    return !isCrowded || playerUid === CharData.playerUid || hasKilledBoss;
  }

  /** The place with the fewest heroes. The place of the player's own hero is avoided, so that he stays visible. */
  private emptiestPlace(): number {
    const crowds = this.heroesPerPlace.map((count, place) => (place === this.ownPlace ? Infinity : count));
    return crowds.indexOf(Math.min(...crowds));
  }

  /** Shows the current moment of all attacks, and removes the heroes whose attack is over. Called in every frame. */
  update(now: number): void {
    const { worldBossBattleInfo: attacks, Hero_Total_Time: attackSeconds, ResurrectionTime } = WorldBossData.inst;
    // `showAttack` sets it again while a hero strikes.
    this.boss.isStruck = false;
    this.boss.moveTo(this.view.getChild('g_boss'));
    for (const [uid, hero] of this.heroes) {
      const attack = attacks.get(uid);
      if (!attack) {
        // The fight's data was cleared meanwhile.
        this.removeHero(uid, hero);
        continue;
      }
      // `time` is the end of the attacker's waiting time, which begins together with his attack.
      const attackStart = attack.time - ResurrectionTime;
      const secondsPassed = now - attackStart;
      if (secondsPassed > attackSeconds) {
        this.removeHero(uid, hero);
        // The boss dies at the first blow. If no frame was drawn during the blows, he dies now.
        if (attack.win) this.boss.die();
        else if (uid === CharData.playerUid) this.onOwnDefeat();
      } else {
        this.showAttack(hero, attack, secondsPassed);
      }
    }
  }

  /** Shows a hero as he is some seconds after the beginning of his attack: running, striking, or fallen. */
  private showAttack(hero: WorldBossHero, attack: WorldBossBattleTeam, secondsPassed: number): void {
    const { Hero_Move_Time: runSeconds, Hero_Atk_Time: strikeSeconds } = WorldBossData.inst;
    const isOwn = attack.playerUid === CharData.playerUid;
    hero.visible = this.boss.isThere && (isOwn || !this.hidesOthers);
    const position = this.positionOnWay(hero.PosIdx, clamp(secondsPassed / runSeconds, 0, 1));
    hero.setXY(position.x, position.y);
    const towardsBoss = directionOf(direction(position, this.boss.position));
    if (secondsPassed < runSeconds) hero.show(BattleConfig.UNIT_BEHAVIOR_RUN, towardsBoss);
    else if (secondsPassed < runSeconds + strikeSeconds) {
      this.boss.isStruck = true;
      hero.show(BattleConfig.UNIT_BEHAVIOR_ATTACK, towardsBoss);
      this.showBlows(attack, hero, secondsPassed - runSeconds);
    } else hero.show(attack.win ? BattleConfig.UNIT_BEHAVIOR_WIN : BattleConfig.UNIT_BEHAVIOR_DEAD, towardsBoss);
  }

  /** Position of a hero who has run a `share` (0 to 1) of the way to his place beside the boss. */
  private positionOnWay(place: number, share: number): { x: number; y: number } {
    const start = this.markerOf(`point_${place}_0`);
    const end = this.markerOf(`point_${place}_1`);
    return { x: start.x + (end.x - start.x) * share, y: start.y + (end.y - start.y) * share };
  }

  /** Shows a hero's next blow when it is due. */
  private showBlows(attack: WorldBossBattleTeam, hero: WorldBossHero, secondsStriking: number): void {
    const blowsDue = Math.floor(secondsStriking / SECONDS_BETWEEN_BLOWS);
    const { atkNum: blowsShown } = hero;
    if (blowsDue <= blowsShown) return;
    hero.atkNum = blowsDue;
    const { win: killsBoss } = attack;
    // The boss falls at the first blow. The later ones change nothing.
    if (killsBoss) this.boss.die();
    else this.boss.flinch();
    if (!hero.visible) return;

    // Shows a third of the attack's damage as a number.
    const row = Math.floor(hero.PosIdx / PLACES_PER_ROW);
    const { x, y } = this.markerOf(`point_damage_${row}`);
    const isOwn = attack.playerUid === CharData.playerUid;
    const numberStyle = isOwn ? BattleText.TEXT_NUM_BLOOD : BattleText.TEXT_NUM_FIRE;
    const damage = Math.ceil(attack.bossDamage / BLOWS_PER_ATTACK);
    // The places of a row lie side by side, and so do their numbers.
    const shift = ((hero.PosIdx % PLACES_PER_ROW) - 1) * DAMAGE_SPACING;
    const scale = 1;
    const letterSpacing = 0;
    const growsIfCritical = false;
    BattleTextPlay.addTxt(this.view.node, numberStyle, -damage, scale, x - shift, y, letterSpacing, growsIfCritical);
  }

  /** Removes a hero from the screen and keeps him for a later attack. */
  private removeHero(uid: number, hero: WorldBossHero): void {
    this.heroesPerPlace[hero.PosIdx]--;
    if (uid === CharData.playerUid) this.ownPlace = NO_PLACE;
    this.heroes.delete(uid);
    hero.removeFromParent();
    this.unusedHeroes.push(hero);
  }

  /** Position of an invisible element that marks a point of the scene. */
  private markerOf(name: string): { x: number; y: number } {
    return (this.view as UiComponent).findChild(name)!;
  }

  /** Removes the boss and all heroes when the window closes. */
  clear(): void {
    for (const [uid, hero] of this.heroes) this.removeHero(uid, hero);
    this.boss.clear();
  }
}
