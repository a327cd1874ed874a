import { Container, Rectangle, Sprite, Texture } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { clamp } from '../../engine/clamp';
import { loader } from '../../engine/Loader';
import { stage } from '../../engine/Stage';
import { textures } from '../../engine/Textures';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { BattleBuffData } from '../sim/BattleBuffData';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleFormula } from '../sim/BattleFormula';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleState } from '../sim/states';
import type { BattleAniBase } from './BattleAniBase';
import { BattleEffectPlay } from './BattleEffectPlay';
import { BattleHeroUnit } from './BattleHeroUnit';
import { BattleHpBar } from './BattleHpBar';
import { BattleNameField } from './BattleNameField';
import { BattleShadow } from './BattleShadow';
import { BattleSoldierUnit } from './BattleSoldierUnit';
import { BattleTextPlay } from './BattleTextPlay';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic } from './BattleViewLogic';
import { makeRoom, fillField } from './makeRoom';
import { ShakeCamera } from './ShakeCamera';
import { hideCoveringNames } from './hideCoveringNames';
import type { EffectLayers } from './FigureWithBuffs';

const {
  UNIT_BEHAVIOR_STAND: STAND,
  UNIT_BEHAVIOR_RUN: RUN,
  UNIT_TYPE_HERO,
  UNIT_TYPE_SOLDIER,
  ATK_RANGE_SHORT,
} = BattleConfig;
const RUN_IN_MS = 3000;
const MS_BETWEEN_SORTS = 1000;
const RUSH_FADE_MS = 1000;
/** Distance in pixels from a hero's feet within which soldiers in front of him are drawn behind him. */
const HERO_IN_FRONT = 30;
const NAMES_HIDDEN = 0;
/** Height in pixels of the upper part of the interface, with the clock and the health bars of both sides. */
const HEIGHT_OF_BARS = 94;
const SKILL_NAME_HEIGHT = 50;
/** Pixels from the highest place for names of skills down to the feet of a hero whose head is there. */
const HEIGHT_BELOW_SKILL_NAMES = 120;
/** Share of the field's height that stays free below the lowest units. */
const SHARE_BELOW_FEET = 0.05;
/** After this number of steps, `arrangeFighters` hardly moves the fighters any more. */
const SETTLING_STEPS = 150;
/** Argument `autoRemove` of `playEffect` for an effect that stays until its `recover` is called. */
const STAYS = false;

/** Shows the field neither moved nor stretched. In the steps that follow, `fillField` adapts it to the armies. */
const resetCamera = () =>
  void Object.assign(BattleViewConfig.CAMERA, { x: 0, y: 0, wide: 1, high: BattleViewConfig.FLATTENING });

/** The battlefield with its ground, units and effects. All battles use the same instance. */
export class BattleStage extends Container {
  private static instance: BattleStage | null = null;

  readonly mapLayer = new Container();
  readonly shadownLayer = new Container();
  readonly downEffLayer = new Container();
  readonly unitLayer = new Container();
  readonly mountLayer = new Container();
  readonly effLayer = new Container();
  /** Layers for effects of units: above and below them. */
  readonly effPair: EffectLayers = [this.effLayer, this.downEffLayer];

  // Layers above the field; the scene creates them.
  textLayer!: UiComponent;
  midLayer!: UiComponent;
  mountSkLayer!: UiComponent;
  specialEffLayer!: UiComponent;

  battleData: BattleData | null = null;
  totalDisArr: BattleAniBase[] = [];
  totalDisMap = new Map<number, BattleAniBase>();
  unitsObject = new Map<string, BattleAniBase>();
  soldierObject = new Map<string, BattleSoldierUnit[]>();
  readonly bgImgs: Record<string, Sprite> = {};
  nameDisState = 0;

  constructor() {
    super();
    this.addChild(this.mapLayer, this.shadownLayer, this.downEffLayer, this.unitLayer, this.mountLayer, this.effLayer);
    stage.on('resize', this, this.changeScale);
    BattleStage.instance = this;
  }

  static get inst(): BattleStage {
    return BattleStage.instance ?? new BattleStage();
  }

  /** Shows the battlefield with its units. The player can hide effects, mounts, names and numbers in his settings. */
  init(battle: BattleData): void {
    const { DISPLAY_EFFECT, DISPLAY_HORSE, DISPLAY_NAME, DISPLAY_TXT } = BattleViewConfig;
    this.effLayer.visible = this.downEffLayer.visible = this.specialEffLayer.visible = DISPLAY_EFFECT;
    this.mountLayer.visible = this.mountSkLayer.visible = DISPLAY_HORSE;
    this.midLayer.visible = DISPLAY_NAME;
    this.textLayer.visible = DISPLAY_TXT;
    this.battleData = battle;
    this.changeScale();
    resetCamera();
    this.unitLayer.removeChildren();
    this.initBg();
    this.initUnits();
    BattleTextPlay.parent = this.textLayer.node;
  }

  /** Adapts the battlefield and the layers above it to the size of the screen. */
  changeScale(): void {
    if (!this.battleData) return;
    const { scale, x, y } = fieldOnScreen(this.battleData);
    this.scale.set(scale);
    this.position.set(x, y);
    ShakeCamera.ins.moved(this);
    for (const layer of [this.textLayer, this.midLayer, this.mountSkLayer, this.specialEffLayer]) {
      layer.setScale(scale, scale);
      layer.setXY(x, y);
    }
    BattleViewConfig.SCALE = scale;
    const interfaceScale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    // On an upright screen, the interface begins at the top of the field. Otherwise the field begins above the screen.
    const interfaceTop = Math.max(y, 0);
    BattleViewConfig.SKILL_NAMES_TOP = (interfaceTop + HEIGHT_OF_BARS * interfaceScale - y) / scale + SKILL_NAME_HEIGHT;
    const lowestPlace = lowestPlaceOf(stage.height / (this.battleData.mapHeight * scale));
    BattleViewConfig.FLATTENING = flatteningOf(lowestPlace);
    BattleViewConfig.FEET.top = BattleViewConfig.SKILL_NAMES_TOP + HEIGHT_BELOW_SKILL_NAMES;
    BattleViewConfig.FEET.bottom = lowestPlace * this.battleData.mapHeight;
  }

  // Background pictures

  initBg(): void {
    for (const image of Object.values(this.bgImgs)) {
      const { texture } = image;
      image.texture = Texture.EMPTY;
      texture.destroy();
    }
    this.drawBg();
  }

  /** Draws the ground, which consists of rows of pictures. */
  drawBg(): void {
    const { mapId, mapWidth, mapHeight, displayHd } = this.battleData!;
    // The map has half its full size if `displayHd` is off, and each picture is drawn at half its size. The pictures
    // are listed for the full size.
    const scale = displayHd ? 1 : 0.5;
    const [fullWidth, fullHeight] = [mapWidth / scale, mapHeight / scale];
    const pictureWidth = BattleConfig.BG_IMG_UNIT_WIDTH * scale;
    const pictureHeight = BattleConfig.BG_IMG_UNIT_HEIGHT * scale;
    BattleViewLogic.getBgResArr(mapId, fullWidth, fullHeight).forEach((urlsOfRow, row) =>
      urlsOfRow.forEach((url, column) => {
        const image = (this.bgImgs[`${row}x${column}`] ??= this.mapLayer.addChild(new Sprite()));
        image.position.set(column * pictureWidth, row * pictureHeight);
        this.loadGround(image, url, pictureWidth, pictureHeight);
      }),
    );
  }

  /** Shows a picture of the ground. The pictures of the last row and column are cut off at the edge of the map. */
  private loadGround(image: Sprite, url: string, width: number, height: number): void {
    const { mapWidth, mapHeight } = this.battleData!;
    const shownWidth = Math.min(width, mapWidth - image.x);
    const shownHeight = Math.min(height, mapHeight - image.y);
    image.label = url;
    const show = () => {
      const texture = textures.get(url);
      // The next battle may already show another map.
      const isStillNeeded = image.label === url;
      if (!texture || !isStillNeeded) return;
      const right = texture.width * (shownWidth / width);
      const bottom = texture.height * (shownHeight / height);
      image.texture = new Texture({ source: texture.source, frame: new Rectangle(0, 0, right, bottom) });
      image.setSize(shownWidth, shownHeight);
    };
    loader.load({ url, type: 'image' }, Callback.of(this, show));
  }

  // Animations of the units

  initUnits(): void {
    this.addUnits(this.battleData!.totalUnitsArr, this.battleData!.addIsAtk);
    this.refreshUintsZorders();
    timer.loop(MS_BETWEEN_SORTS, this, this.refreshUintsZorders);
  }

  addUnits(units: readonly BattleUnitData[], runInSide: boolean): void {
    for (const unit of units) this.addUnit(unit, unit.isAtt === runInSide);
  }

  /** Shows a unit on the field. With `runIn`, it begins behind its place, from where `startRun` lets it run in. */
  addUnit(data: BattleUnitData, runIn: boolean): BattleAniBase {
    const ani = data.type === UNIT_TYPE_HERO ? BattleHeroUnit.create() : BattleSoldierUnit.create();
    this.register(ani, data);
    ani.baseScale = this.isLeader(data) ? BattleViewConfig.UNIT_SHOW_SCALE : BattleViewConfig.UNIT_SCALE_UNIT;
    ani.init(data);
    ani.behavior = STAND;
    const start = runIn ? startOfRun(data) : data;
    ani.pos(start.x, start.y);
    ani.shadow = BattleShadow.create(this.shadownLayer, ani);
    // In a group of soldiers, only the main one has bars and a name.
    if (data.armyMain) {
      ani.hpbar = BattleHpBar.create(this.midLayer.node, ani);
      ani.nameBar = BattleNameField.create(this.midLayer, ani);
    }
    this.unitLayer.addChild(ani);
    if (data.isSummon) ani.summon();
    return ani;
  }

  /** Adds a figure to those on the field. `unitsObject` holds only heroes and the main soldier of each group. */
  private register(ani: BattleAniBase, data: BattleUnitData): void {
    const isHero = data.type === UNIT_TYPE_HERO;
    const isMainSoldier = data.armyIndex === 0;
    if (isHero || isMainSoldier) this.unitsObject.set(data.index, ani);
    if (ani instanceof BattleSoldierUnit) this.groupSoldier(ani, data);
    this.totalDisArr.push(ani);
    this.totalDisMap.set(data.uni_c, ani);
  }

  /** Leaders are shown larger. Some enemies' leaders are those who were introduced before the battle (`cardshow`). */
  private isLeader(unit: BattleUnitData): boolean {
    const { cardshow, icon: introducedHero } = this.battleData!.defBaseNow;
    const wasIntroduced = !unit.isAtt && cardshow === 1 && introducedHero === unit.defId;
    return wasIntroduced || unit.isChief === 1;
  }

  private groupSoldier(ani: BattleSoldierUnit, data: BattleUnitData): void {
    const main = this.unitsObject.get(data.index);
    if (main instanceof BattleSoldierUnit) main.groupArr[data.armyIndex] = ani;
    const group = this.soldierObject.get(data.index);
    if (group) group[data.armyIndex] = ani;
    else this.soldierObject.set(data.index, [ani]);
  }

  /** Replaces the units of the defeated side by the next wave and removes summoned units. */
  initAddUnits(): void {
    const { addIsAtk: areAttackersDefeated, totalUnitsArr } = this.battleData!;
    const isOfDefeatedSide = (unit: BattleUnitData) => unit.isAtt === areAttackersDefeated;
    resetCamera();
    const staying: BattleAniBase[] = [];
    for (const ani of this.totalDisArr) {
      const data = ani.data!;
      if (isOfDefeatedSide(data) || data.isSummon) {
        this.removeUnit(ani, data);
        continue;
      }
      ani.beginWave();
      staying.push(ani);
    }
    this.totalDisArr = staying;
    // `totalUnitsArr` already contains the next wave.
    const nextWave = totalUnitsArr.filter(isOfDefeatedSide);
    this.addUnits(nextWave, areAttackersDefeated);
    this.refreshUintsZorders();
  }

  private removeUnit(ani: BattleAniBase, { index, uni_c }: BattleUnitData): void {
    // All soldiers of a group have the same index, but `unitsObject` only holds the main one.
    if (this.unitsObject.get(index) === ani) this.unitsObject.delete(index);
    this.soldierObject.delete(index);
    this.totalDisMap.delete(uni_c);
    this.discard(ani);
  }

  getUnitByIndex(index: string): BattleAniBase | null {
    return this.unitsObject.get(index) ?? null;
  }

  getUnitByUnic(uniC: number): BattleAniBase | null {
    return this.totalDisMap.get(uniC) ?? null;
  }

  getUnitByData(data: BattleUnitData | null | undefined): BattleAniBase | null {
    if (!data) return null;
    if (data.type === UNIT_TYPE_SOLDIER) return this.soldierObject.get(data.index)?.[data.armyIndex] ?? null;
    return this.getUnitByIndex(data.index);
  }

  getSolidersUnitByIndex(index: string): BattleSoldierUnit[] {
    return this.soldierObject.get(index) ?? [];
  }

  /** Draws units that are lower on the screen in front of the others. Soldiers at a hero's feet do not cover him. */
  refreshUintsZorders(): void {
    const depthOf = (ani: BattleAniBase) => ani.y + (ani.data!.type === UNIT_TYPE_HERO ? HERO_IN_FRONT : 0);
    [...this.totalDisArr].sort((a, b) => depthOf(a) - depthOf(b)).forEach((ani, i) => (ani.zIndex = i));
  }

  /** Called in each step of the battle: moves all figures to their units' positions, and updates their effects. */
  syncPoint(): void {
    const battle = this.battleData;
    if (!battle || battle.state === BattleState.ENDED) return;
    this.arrangeFighters();
    for (const ani of this.totalDisArr) {
      ani.syncPoint();
      ani.refreshBehavior();
      this.showNextBuff(ani);
      this.turnRushEffects(ani, battle);
    }
    hideCoveringNames(this.totalDisArr.flatMap(({ nameBar }) => nameBar ?? []));
  }

  /** Moves heroes apart who stand at the same place, and adapts the display so that the armies fill the field. */
  private arrangeFighters(): void {
    const figures = this.totalDisArr.filter((ani) => ani.alive);
    const isHero = (ani: BattleAniBase) => ani.data!.type === UNIT_TYPE_HERO;
    makeRoom(
      figures.filter(isHero),
      figures.filter((ani) => !isHero(ani)),
    );
    // Only the main soldier of a group counts.
    fillField(figures.filter((ani) => ani.data!.armyMain));
  }

  /** Moves all fighters to their places at once, so that no hero hides another one when the battle begins. */
  private settleFighters(): void {
    for (let step = 0; step < SETTLING_STEPS; step++) {
      for (const ani of this.totalDisArr) ani.pos(ani.data!.x, ani.data!.y);
      this.arrangeFighters();
    }
  }

  /** Shows the effects of a unit's buffs one after another: when the time of one is over, the next one follows. */
  private showNextBuff(ani: BattleAniBase): void {
    const isNextBuffDue = ani.buffEffTime <= 0 && ani.buffEffArr.length > 0;
    if (isNextBuffDue && ani.data!.armyMain) this.changeBuff(ani, ani.buffEffNow + 1);
  }

  /** Turns the trail of a charging unit towards its target, and the dust into the direction in which it runs. */
  private turnRushEffects(ani: BattleAniBase, battle: BattleData): void {
    if (ani.tailingAni) {
      const target = this.getUnitByData(battle.getAtkTarget(ani.data!.uni_c));
      if (target) ani.tailingAni.angle = (BattleFormula.calAngle(ani.x, ani.y, target.x, target.y) + 360) % 360;
    }
    const isCharging = battle.rushtime > 0;
    if (isCharging && ani.dustAni && ani.dustAni.dir !== ani.dir) this.addRunDust(ani, true);
  }

  refresh(): void {
    for (const ani of this.totalDisArr) ani.mpBarUpdate();
  }

  changePlaySpeed(): void {
    for (const ani of this.totalDisArr) ani.refreshInterval();
  }

  // Units run onto the field at the start of a wave

  /** Lets the units of a side run in. Returns the duration in ms at normal play speed, or 0 if the side has no units. */
  startRun(side: boolean): number {
    this.settleFighters();
    timer.frameLoop(1, this, this.sysRun);
    const msAtPlaySpeed = Math.floor(RUN_IN_MS / BattleConfig.PLAY_SPEED_NOW);
    const runners = this.totalDisArr.filter((ani) => ani.data!.isAtt === side);
    for (const ani of runners) {
      const { armyMain } = ani.data!;
      const place = { x: ani.x, y: ani.y };
      const start = startOfRun(ani.data!);
      ani.pos(start.x, start.y);
      // All units arrive at the same time, so only the first one reports it.
      const onArrival = ani === runners[0] ? Callback.of(this, this.runInEnd) : undefined;
      ani.behavior = RUN;
      Tween.to(ani, place, msAtPlaySpeed, undefined, onArrival);
      if (armyMain) this.addRunDust(ani);
    }
    return runners.length ? RUN_IN_MS : 0;
  }

  sysRun(): void {
    for (const ani of this.totalDisArr) ani.syncPoint(false);
  }

  /** Called when the new units have reached their places. */
  runInEnd(): void {
    // Shadows and bars no longer follow the units in each frame, but once more to their final positions.
    timer.clear(this, this.sysRun);
    timer.callLater(this, this.sysRun);
    for (const ani of this.totalDisArr) {
      if (ani.dustAni) ani.dustAni.visible = false;
      if (ani.tailingAni) ani.tailingAni.visible = false;
      ani.behavior = STAND;
    }
    timer.loop(MS_BETWEEN_SORTS, this, this.refreshUintsZorders);
    this.showNamesOnTap();
  }

  /** Hides the names of all units, which were visible while the units ran in. A tap on the field shows them again. */
  private showNamesOnTap(): void {
    this.midLayer.setSize(this.battleData!.mapWidth, this.battleData!.mapHeight);
    // The layer takes taps on the whole field, not only on the names.
    this.midLayer.opaque = true;
    this.midLayer.onSwitch(this, this.disStar);
    this.setNames(NAMES_HIDDEN);
  }

  /** Shows the names of all units if they are hidden, and hides them otherwise. */
  disStar(): void {
    this.setNames(this.nameDisState);
  }

  private setNames(state: number): void {
    for (const ani of this.totalDisArr) ani.nameBar?.changeState(state);
    // The next tap on the field does the opposite.
    this.nameDisState = 1 - state;
  }

  // Effects of the charge at the start of a wave

  rush(): void {
    for (const ani of this.totalDisArr) {
      if (!ani.data!.armyMain || ani.data!.atkRange !== ATK_RANGE_SHORT) continue;
      this.addRunDust(ani);
      this.addRunTailing(ani);
    }
  }

  rushEnd(): void {
    for (const { dustAni, tailingAni } of this.totalDisArr) {
      for (const effect of [dustAni, tailingAni]) if (effect) Tween.to(effect, { alpha: 0 }, RUSH_FADE_MS);
    }
  }

  /** Shows the dust that a running unit raises. `replace` is for a unit that has turned and needs other pictures. */
  addRunDust(ani: BattleAniBase, replace = false): BattleEffectPlay | null {
    if (replace) ani.dustAni?.recover();
    const hasDust = ani.dustAni && !ani.dustAni.inrecover;
    if (!hasDust) ani.dustAni = this.createDust(ani, ani.data!);
    ani.dustAni?.position.set(ani.x, ani.y);
    if (!replace) this.fadeIn(ani.dustAni);
    return ani.dustAni;
  }

  private createDust({ x, y, dir }: BattleAniBase, { height, type }: BattleUnitData): BattleEffectPlay | null {
    const { EFF_RUSH_SHADOW, RUSH_HERO_SHADOW } = BattleConfig;
    const dust = BattleEffectPlay.playEffect(EFF_RUSH_SHADOW, this.effPair, x, y, height, STAYS, dir ?? 0);
    // Heroes raise more dust.
    if (dust && type === UNIT_TYPE_HERO) dust.scale.set(dust.scale.x * RUSH_HERO_SHADOW, RUSH_HERO_SHADOW);
    return dust;
  }

  /** Shows the trail of a charging unit. */
  addRunTailing(ani: BattleAniBase): BattleEffectPlay | null {
    const hasTrail = ani.tailingAni && !ani.tailingAni.inrecover;
    if (!hasTrail) ani.tailingAni = this.createTrail(ani, ani.data!);
    this.fadeIn(ani.tailingAni);
    return ani.tailingAni;
  }

  private createTrail({ x, y, dir }: BattleAniBase, { height }: BattleUnitData): BattleEffectPlay | null {
    return BattleEffectPlay.playEffect(BattleConfig.EFF_RUSH_ATK, this.effPair, x, y, height, STAYS, dir ?? 0);
  }

  private fadeIn(effect: BattleEffectPlay | null): void {
    if (!effect) return;
    effect.visible = true;
    effect.alpha = 0;
    Tween.to(effect, { alpha: 1 }, RUSH_FADE_MS);
  }

  // Effects of buffs. The main soldier of a group also shows them on the other soldiers.

  addBuff(ani: BattleAniBase, buff: BattleBuffData): void {
    this.mainOf(ani).addBuffNew(this.effPair, buff);
  }

  delBuff(ani: BattleAniBase, buff: BattleBuffData): void {
    this.mainOf(ani).delBuffNew(this.effPair, buff);
  }

  changeBuff(ani: BattleAniBase, position: number): void {
    this.mainOf(ani).changeBuffNew(this.effPair, position);
  }

  private mainOf(ani: BattleAniBase): BattleAniBase {
    return ani.data?.armyMain ? ani : (this.getUnitByIndex(ani.index) ?? ani);
  }

  // End of a wave and of the battle

  playRoundEnd(): void {
    this.syncPoint();
    this.cleanEff();
    this.cleanZhanguTxt();
  }

  /** At the end of the battle, the winners cheer. After a battle of several waves, all units disappear instead. */
  playWin(): void {
    timer.clearAll(this);
    this.cleanEff();
    this.cleanZhanguTxt();
    const battle = this.battleData!;
    const hasAttackerWon = battle.star > 0;
    for (const ani of this.totalDisArr) {
      if (!ani.visible) continue;
      const data = ani.data!;
      const isWinner = data.isAtt === hasAttackerWon;
      if (battle.mul_battle || !data.alive) ani.deadDisappear();
      else if (isWinner) {
        ani.syncPoint();
        ani.hpbarUpdate();
        ani.dowin();
      } else ani.behavior = STAND;
    }
  }

  cleanEff(): void {
    for (const ani of this.totalDisArr) {
      ani.dropEffects();
      ani.dustAni = ani.tailingAni = null;
    }
    BattleEffectPlay.recoverAllInUse();
    this.effLayer.removeChildren();
    this.downEffLayer.removeChildren();
  }

  cleanZhanguTxt(): void {
    timer.clearAll(this);
  }

  /** Removes all units and effects of the last battle. */
  clean(): void {
    this.nameDisState = 0;
    timer.clearAll(this);
    for (const ani of this.totalDisArr) this.discard(ani);
    this.shadownLayer.removeChildren();
    this.cleanEff();
    this.unitsObject.clear();
    this.soldierObject.clear();
    this.totalDisArr = [];
    this.totalDisMap.clear();
  }

  private discard(ani: BattleAniBase): void {
    Tween.clearAll(ani);
    ani.clean();
    ani.recover();
  }
}

/** Rounds a scale up to two decimals. Rounded down, the field would leave a dark strip at the edges of the screen. */
const roundUp = (scale: number): number => Math.ceil(scale * 100) / 100;

/** An upright screen shows the whole battlefield. On other screens it covers everything, and its edges are cut off. */
export function fieldOnScreen({ mapWidth, mapHeight }: BattleData): {
  scale: number;
  x: number;
  y: number;
  height: number;
} {
  const byWidth = roundUp(stage.width / mapWidth);
  const byHeight = roundUp(stage.height / mapHeight);
  const isUpright = stage.width < stage.height;
  const scale = isUpright ? Math.min(byWidth, byHeight) : Math.max(byWidth, byHeight);
  const height = mapHeight * scale;
  return { scale, x: (stage.width - mapWidth * scale) / 2, y: (stage.height - height) / 2, height };
}

/**
 * The lowest place at which units are visible on a screen that shows `visibleShare` of the field's height. Also a share of
 * this height.
 */
const lowestPlaceOf = (visibleShare: number): number => 0.5 + Math.min(visibleShare, 1) / 2 - SHARE_BELOW_FEET;

/** `FLATTENING` for a screen on which units are visible down to `lowestPlace`. */
function flatteningOf(lowestPlace: number): number {
  const { shownMiddle, shownHalf } = BattleViewConfig.SPREAD_Y;
  return clamp((lowestPlace - shownMiddle) / shownHalf, 0.3, 1);
}

/** The point on the map from which a new unit runs to its place: behind its own side. */
function startOfRun({ x, y, isAtt }: BattleUnitData): { x: number; y: number } {
  const backwards = isAtt ? -1 : 1;
  return { x: x + backwards * BattleConfig.BEGIN_RUN_IN_X, y: y + backwards * BattleConfig.BEGIN_RUN_IN_Y };
}
