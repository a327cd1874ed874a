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

const PLACES = 9;
const IN_ROW = 3;
const NOBODY = -1;
/** Seconds between two blows; each shows its share of the damage. */
const BLOW = 0.8;
const SHARES = 3;
const SIZE = 1.5;
const APPEARS = 600;
/** He lies there for a moment before he is gone. */
const FALLS = 800;
const FADES = 800;

/** The boss, and all who run at him. */
export class BossBattle {
  /** Others are not drawn. */
  isAlone = false;
  private readonly boss = new Skeleton();
  private bossHero = 0;
  private isFalling = false;
  /** Somebody strikes at him now. */
  private isStruck = false;
  private readonly running = new Map<number, WorldBossHero>();
  private readonly spare: WorldBossHero[] = [];
  private readonly counts = new Array<number>(PLACES).fill(0);
  private ownPlace = NOBODY;

  constructor(
    private readonly view: UiOf<'AcEvent/BOSS.com_battle'>,
    /** The player's own attack is over, and he lies there. */
    private readonly fallen: () => void,
  ) {
    this.boss.scale.set(-SIZE, SIZE);
    this.boss.visible = false;
    view.node.addChild(this.boss);
    this.boss.events.on('stopped', this, this.move);
  }

  /** He ends each movement before he begins another one. */
  private move(): void {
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
    this.move();
    this.boss.alpha = 0;
    Tween.to(this.boss, { alpha: 1 }, APPEARS);
  }

  private fall(): void {
    if (this.isFalling || !this.isBossThere) return;
    this.isFalling = true;
    this.boss.play('dead', false);
    const end = Callback.of(null, () => {
      this.isFalling = this.boss.visible = false;
      ShakeCamera.ins.init(this.view);
    });
    Tween.to(this.boss, { alpha: 0 }, FADES, undefined, end, FALLS);
  }

  private point(name: string): { x: number; y: number } {
    return (this.view as UiComponent).findChild(name)!;
  }

  /** Somebody attacks. With too many others he is only counted. */
  add(attack: WorldBossBattleTeam): void {
    const { playerUid, win } = attack;
    if (!this.isBossThere) return;
    const isOwn = playerUid === CharData.playerUid;
    if (!isOwn && !win && this.running.size >= numberSetting(Setting.BOSS_ATTACKERS)) return;
    const free = this.counts.map((count, place) => (place === this.ownPlace ? Infinity : count));
    const place = free.indexOf(Math.min(...free));
    const known = this.running.get(playerUid);
    if (known) this.counts[known.PosIdx]--;
    const hero = known ?? this.spare.pop() ?? new WorldBossHero();
    hero.setData(attack);
    hero.PosIdx = place;
    hero.sortingOrder = place + 1;
    hero.atkNum = 0;
    this.counts[place]++;
    if (isOwn) this.ownPlace = place;
    this.running.set(playerUid, hero);
    this.view.addChild(hero);
  }

  /** Every frame. */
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
        // No frame may have come while he struck.
        if (attack?.win) this.fall();
        else if (isOwn && attack) this.fallen();
        continue;
      }
      hero.visible = this.isBossThere && (isOwn || !this.isAlone);
      const [from, to] = [0, 1].map((end) => this.point(`point_${hero.PosIdx}_${end}`));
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
    if (passed < BLOW * (hero.atkNum + 1)) return;
    hero.atkNum = Math.floor(passed / BLOW);
    if (win) this.fall();
    if (!hero.visible) return;
    const { x, y } = this.point(`point_damage_${Math.floor(hero.PosIdx / IN_ROW)}`);
    const kind = playerUid === CharData.playerUid ? BattleText.TEXT_NUM_BLOOD : BattleText.TEXT_NUM_FIRE;
    BattleTextPlay.addTxt(this.view.node, kind, -Math.ceil(bossDamage / SHARES), 1, x, y, 0, false);
  }

  private release(uid: number, hero: WorldBossHero): void {
    this.counts[hero.PosIdx]--;
    if (uid === CharData.playerUid) this.ownPlace = NOBODY;
    this.running.delete(uid);
    hero.removeFromParent();
    this.spare.push(hero);
  }

  clear(): void {
    for (const [uid, hero] of this.running) this.release(uid, hero);
    Tween.clearAll(this.boss);
    this.isFalling = this.boss.visible = false;
  }
}
