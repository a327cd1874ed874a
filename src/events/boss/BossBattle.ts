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
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { directionOf } from '../../fieldmap/Figure';
import { direction } from '../../fieldmap/ways';
import { type WorldBossBattleTeam, WorldBossData } from '../WorldBossData';
import { WorldBossHero } from './WorldBossHero';

const ATTACK_PLACES = 9;
const PLACES_PER_ROW = 3;
const NOBODY = -1;
/** Seconds between two blows. Each blow shows a part of the damage. */
const SECONDS_BETWEEN_BLOWS = 0.8;
const BLOWS_PER_ATTACK = 3;
const BOSS_SCALE = 1.5;
const FADE_IN_MS = 600;
/** Milliseconds for which the dead boss lies on the ground before he fades out. */
const LIE_MS = 800;
const FADE_OUT_MS = 800;

/** Animation of the boss and of all heroes who attack him. */
export class BossBattle {
  /** Whether the heroes of other players are hidden. */
  hidesOthers = false;
  private readonly boss = new Skeleton();
  private bossHero = 0;
  private isFalling = false;
  /** Whether a hero is striking the boss at this moment. */
  private isStruck = false;
  private readonly running = new Map<number, WorldBossHero>();
  private readonly unusedHeroes: WorldBossHero[] = [];
  private readonly counts = new Array<number>(ATTACK_PLACES).fill(0);
  private ownPlace = NOBODY;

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

  /** Called when a movement of the boss has ended. Starts the next one. */
  private playNextMovement(): void {
    if (!this.isFalling) this.boss.play(this.isStruck ? 'attack' : 'stand');
  }

  get isBossThere(): boolean {
    return this.boss.visible;
  }

  setBoss(heroId: number): void {
    if (heroId === this.bossHero) return;
    this.bossHero = heroId;
    this.boss.load(ResConfig.getHeroSpineAni(heroId));
  }

  showBoss(shown: boolean): void {
    if (shown === this.boss.visible || this.isFalling) return;
    this.boss.visible = shown;
    if (!shown) return;
    this.playNextMovement();
    this.boss.alpha = 0;
    Tween.to(this.boss, { alpha: 1 }, FADE_IN_MS);
  }

  private fall(): void {
    if (this.isFalling || !this.isBossThere) return;
    this.isFalling = true;
    this.boss.play('dead', false);
    const end = Callback.of(null, () => {
      this.isFalling = this.boss.visible = false;
      ShakeCamera.ins.init(this.view);
    });
    Tween.to(this.boss, { alpha: 0 }, FADE_OUT_MS, undefined, end, LIE_MS);
  }

  private marker(name: string): { x: number; y: number } {
    return (this.view as UiComponent).findChild(name)!;
  }

  /** Adds a player's attack. When too many heroes are on the screen, those of other players are left out. */
  add(attack: WorldBossBattleTeam): void {
    const { playerUid, win } = attack;
    if (!this.isBossThere) return;
    const isOwn = playerUid === CharData.playerUid;
    if (!isOwn && !win && this.running.size >= numberSetting(Setting.BOSS_ATTACKERS)) return;
    const attackersPerPlace = this.counts.map((count, place) => (place === this.ownPlace ? Infinity : count));
    const place = attackersPerPlace.indexOf(Math.min(...attackersPerPlace));
    const existing = this.running.get(playerUid);
    if (existing) this.counts[existing.PosIdx]--;
    const hero = existing ?? this.unusedHeroes.pop() ?? new WorldBossHero();
    hero.setData(attack);
    hero.PosIdx = place;
    hero.sortingOrder = place + 1;
    hero.atkNum = 0;
    this.counts[place]++;
    if (isOwn) this.ownPlace = place;
    this.running.set(playerUid, hero);
    this.view.addChild(hero);
  }

  /** Called in every frame. */
  update(now: number): void {
    const { worldBossBattleInfo, ResurrectionTime, Hero_Move_Time, Hero_Atk_Time, Hero_Total_Time } =
      WorldBossData.inst;
    this.isStruck = false;
    const { x, y } = this.view.getChild('g_boss');
    this.boss.position.set(x, y);
    for (const [uid, hero] of this.running) {
      const attack = worldBossBattleInfo.get(uid);
      const isOwn = uid === CharData.playerUid;
      const passed = attack ? now - (attack.time - ResurrectionTime) : Infinity;
      if (!attack || passed > Hero_Total_Time) {
        this.release(uid, hero);
        // If no frame was drawn during the blows, the boss has not fallen yet, so he falls now.
        if (attack?.win) this.fall();
        else if (isOwn && attack) this.onOwnDefeat();
        continue;
      }
      hero.visible = this.isBossThere && (isOwn || !this.hidesOthers);
      const [from, to] = [0, 1].map((end) => this.marker(`point_${hero.PosIdx}_${end}`));
      const share = Math.max(0, Math.min(1, passed / Hero_Move_Time));
      const place = { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
      hero.setXY(place.x, place.y);
      const faces = directionOf(direction(place, this.boss.position));
      if (passed < Hero_Move_Time) hero.show(BattleConfig.UNIT_BEHAVIOR_RUN, faces);
      else if (passed < Hero_Move_Time + Hero_Atk_Time) {
        this.isStruck = true;
        hero.show(BattleConfig.UNIT_BEHAVIOR_ATTACK, faces);
        this.blow(attack, hero, passed - Hero_Move_Time);
      } else hero.show(attack.win ? BattleConfig.UNIT_BEHAVIOR_STAND : BattleConfig.UNIT_BEHAVIOR_DEAD, faces);
    }
  }

  private blow({ playerUid, bossDamage, win }: WorldBossBattleTeam, hero: WorldBossHero, passed: number): void {
    if (passed < SECONDS_BETWEEN_BLOWS * (hero.atkNum + 1)) return;
    hero.atkNum = Math.floor(passed / SECONDS_BETWEEN_BLOWS);
    if (win) this.fall();
    if (!hero.visible) return;
    const { x, y } = this.marker(`point_damage_${Math.floor(hero.PosIdx / PLACES_PER_ROW)}`);
    const kind = playerUid === CharData.playerUid ? BattleText.TEXT_NUM_BLOOD : BattleText.TEXT_NUM_FIRE;
    BattleTextPlay.addTxt(this.view.node, kind, -Math.ceil(bossDamage / BLOWS_PER_ATTACK), 1, x, y, 0, false);
  }

  private release(uid: number, hero: WorldBossHero): void {
    this.counts[hero.PosIdx]--;
    if (uid === CharData.playerUid) this.ownPlace = NOBODY;
    this.running.delete(uid);
    hero.removeFromParent();
    this.unusedHeroes.push(hero);
  }

  clear(): void {
    for (const [uid, hero] of this.running) this.release(uid, hero);
    Tween.clearAll(this.boss);
    this.isFalling = this.boss.visible = false;
  }
}
