import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleText } from '../../battle/view/BattleText';
import { BattleTextPlay } from '../../battle/view/BattleTextPlay';
import { ShakeCamera } from '../../battle/view/ShakeCamera';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import { Tween } from '../../engine/Tween';
import { clamp } from '../../engine/clamp';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { directionOf } from '../../fieldmap/Figure';
import { direction } from '../../fieldmap/ways';
import { type WorldBossBattleTeam, WorldBossData } from '../WorldBossData';
import { WorldBossHero } from './WorldBossHero';

/** Number of places around the boss from which heroes strike him. */
const ATTACK_PLACES = 9;
const PLACES_PER_ROW = 3;
/** Distance between the damage numbers of two places in a row. */
const DAMAGE_SPACING = 130;
const NO_PLACE = -1;
/** Seconds between two blows. Each blow shows a part of the damage. */
const SECONDS_BETWEEN_BLOWS = 0.8;
const BLOWS_PER_ATTACK = 3;
const BOSS_SCALE = 1.75;
const FADE_IN_MS = 600;
/** Brightness of the boss before the fight, when he is only a dark shape. */
const SHAPE_BRIGHTNESS = 0.13;
/** Colour of the boss for a moment after a blow. */
const FLINCH_TINT = 0xffd9cc;
const FLINCH_TINT_MS = 140;
/** When many heroes strike, the boss does not flinch at each blow. */
const SECONDS_BETWEEN_FLINCHES = 1.6;
/** Milliseconds for which the dead boss lies on the ground before he fades out. */
const LIE_ON_GROUND_MS = 800;
const FADE_OUT_MS = 800;

/** What players see of the boss. */
export enum BossLook {
  HIDDEN,
  /** Before the fight: a dark shape. */
  SHAPE,
  ALIVE,
}

/**
 * Animation of the boss and of all heroes who attack him. `add` begins an attack: a hero runs to the boss, strikes him for
 * some seconds, and then falls, unless he has killed the boss. `update` shows the current moment of all attacks in each
 * frame.
 */
export class BossBattle {
  /** Whether the heroes of other players are hidden. */
  hidesOthers = false;
  private readonly boss = new Skeleton();
  private bossHero = 0;
  private isBossFalling = false;
  /** The look that `showBoss` has shown last. The boss keeps it while he dies. */
  private look = BossLook.HIDDEN;
  /** Server time of the last blow at which the boss has flinched. */
  private lastFlinch = 0;
  /** Whether a hero is striking the boss at this moment. */
  private isStruck = false;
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
    this.boss.scale.set(-BOSS_SCALE, BOSS_SCALE);
    this.boss.visible = false;
    view.node.addChild(this.boss);
    this.boss.events.on('stopped', this, this.playNextMovement);
  }

  get isBossThere(): boolean {
    return this.look === BossLook.ALIVE;
  }

  setBoss(heroId: number): void {
    if (heroId === this.bossHero) return;
    this.bossHero = heroId;
    this.boss.load(ResConfig.getHeroSpineAni(heroId));
  }

  /**
   * Fades the boss in, or hides him at once. A boss who was a dark shape steps into the light. While he is dying, his
   * death is shown to its end.
   */
  showBoss(look: BossLook): void {
    if (look === this.look || this.isBossFalling) return;
    const wasShape = this.look === BossLook.SHAPE;
    this.look = look;
    this.boss.visible = look !== BossLook.HIDDEN;
    Tween.clearAll(this.boss);
    Tween.clearAll(this);
    if (look === BossLook.HIDDEN) return;

    this.playNextMovement();
    if (wasShape) {
      this.boss.alpha = 1;
      Tween.to(this, { brightness: 1 }, FADE_IN_MS);
    } else {
      this.brightness = look === BossLook.SHAPE ? SHAPE_BRIGHTNESS : 1;
      this.boss.alpha = 0;
      Tween.to(this.boss, { alpha: 1 }, FADE_IN_MS);
    }
  }

  /** Brightness of the boss, from 0 (black) to 1. */
  private get brightness(): number {
    return (this.boss.tint & 0xff) / 0xff;
  }

  private set brightness(share: number) {
    this.boss.tint = Math.round(share * 0xff) * 0x010101;
  }

  /** Called when a movement of the boss has ended. Starts the next one. */
  private playNextMovement(): void {
    if (!this.isBossFalling) this.boss.play(this.isStruck ? 'attack' : 'stand');
  }

  /** Sends a player's hero to the boss. */
  add(attack: WorldBossBattleTeam): void {
    const { playerUid } = attack;
    if (!this.isBossThere || !this.hasRoomFor(attack)) return;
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
    this.isStruck = false;
    const { x, y } = this.view.getChild('g_boss');
    this.boss.position.set(x, y);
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
        if (attack.win) this.showBossDeath();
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
    hero.visible = this.isBossThere && (isOwn || !this.hidesOthers);
    const position = this.positionOnWay(hero.PosIdx, clamp(secondsPassed / runSeconds, 0, 1));
    hero.setXY(position.x, position.y);
    const towardsBoss = directionOf(direction(position, this.boss.position));
    if (secondsPassed < runSeconds) hero.show(BattleConfig.UNIT_BEHAVIOR_RUN, towardsBoss);
    else if (secondsPassed < runSeconds + strikeSeconds) {
      this.isStruck = true;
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
    if (killsBoss) this.showBossDeath();
    else this.flinch();
    if (hero.visible) this.showDamage(attack, hero);
  }

  /** The boss recoils from a blow and flushes for a moment. `playNextMovement` continues what he was doing. */
  private flinch(): void {
    const { time } = CharData;
    if (this.isBossFalling || time < this.lastFlinch + SECONDS_BETWEEN_FLINCHES) return;
    this.lastFlinch = time;
    this.boss.play('hit', false);
    this.boss.tint = FLINCH_TINT;
    Tween.to(this, { brightness: 1 }, 0, undefined, undefined, FLINCH_TINT_MS);
  }

  /** Shows the damage of one blow as a number. */
  private showDamage(attack: WorldBossBattleTeam, hero: WorldBossHero): void {
    const row = Math.floor(hero.PosIdx / PLACES_PER_ROW);
    const { x, y } = this.markerOf(`point_damage_${row}`);
    const isOwn = attack.playerUid === CharData.playerUid;
    const numberStyle = isOwn ? BattleText.TEXT_NUM_BLOOD : BattleText.TEXT_NUM_FIRE;
    const damage = Math.ceil(attack.bossDamage / BLOWS_PER_ATTACK);
    // The places of a row lie side by side, and so do their numbers.
    const shift = ((hero.PosIdx % PLACES_PER_ROW) - 1) * DAMAGE_SPACING;
    BattleTextPlay.addTxt(this.view.node, numberStyle, -damage, 1, x - shift, y, 0, false);
  }

  /** Shows how the boss dies: he falls, lies on the ground for a moment, and fades out. */
  private showBossDeath(): void {
    if (this.isBossFalling || !this.isBossThere) return;
    this.isBossFalling = true;
    this.boss.play('dead', false);
    const removeBoss = Callback.of(null, () => {
      this.hideBoss();
      ShakeCamera.ins.init(this.view);
    });
    Tween.to(this.boss, { alpha: 0 }, FADE_OUT_MS, undefined, removeBoss, LIE_ON_GROUND_MS);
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
    Tween.clearAll(this.boss);
    Tween.clearAll(this);
    this.hideBoss();
  }

  private hideBoss(): void {
    this.isBossFalling = this.boss.visible = false;
    this.look = BossLook.HIDDEN;
  }
}
