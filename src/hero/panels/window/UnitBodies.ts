import { recall } from '../../../citywar/callBack';
import { placeOf } from '../../../citywar/groupPlaces';
import { HeroState } from '../../../citywar/HeroState';
import { PlayerGroupsData } from '../../../citywar/PlayerGroupsData';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameConfig } from '../../../core/GameConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { cityName } from '../../../core/names';
import { numberSetting } from '../../../core/numberSetting';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Callback } from '../../../engine/Callback';
import { Ease } from '../../../engine/Ease';
import type { Skeleton } from '../../../engine/Skeleton';
import { Tween } from '../../../engine/Tween';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import { PubLogic } from '../../../recruit/PubLogic';
import { SkeletonTemplet } from '../../../ui/framework/SkeletonTemplet';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import type { Mode, Unit } from './unitList';

const JOINS_AFTER_TEXT = 211071;
const SLIDE_MS_SETTING = 202005;
const ASIDE_MS = 250;
const SWAP_MS = 500;
/** Scale of the hero or the troops in front, and of the hero or the troops behind. */
const FRONT = 1;
const HERO_BEHIND = 0.75;
const TROOP_BEHIND = 0.62;
const HERO_SCALE = 0.95;
const BEHIND_ALPHA = 0.75;
/** Horizontal position of the troops: beside their hero, or without a hero. */
const TROOPS_X = { led: 236, alone: 120 };
/** Horizontal position and scale of the hero with his troops while a page is open beside them. */
const ASIDE_X = 68;
const ASIDE_SCALE = 0.72;

export type Body = UiOf<'Hero3/body'>;

interface BodyActions {
  /** Shows the troops in place of their hero, or the hero in place of his troops. */
  swap(): void;
  /** Opens the choice of troops for the hero. */
  addTroops(): void;
}

/**
 * The large animated heroes and troops of the window. Each of the three `bodies` shows a hero with his troops. While
 * one body slides out, the next one slides in.
 */
export class UnitBodies {
  readonly bodies: Body[];
  selectedIdxPage = 1;
  private mode: Mode = 'hero';
  private aside = false;
  /** Called once the new body has slid in, or its slide has been cancelled. */
  private onArrived: (() => void) | null = null;
  private readonly figures: { id: number; skeleton: Skeleton | null }[] = [0, 1, 2].map(() => ({
    id: 0,
    skeleton: null,
  }));

  constructor(
    private readonly holder: UiOf<'Hero3/HeroUI.HeroBody'>,
    private readonly label: UiObject,
    actions: BodyActions,
  ) {
    this.bodies = [holder.getChild('HeroBody0'), holder.getChild('HeroBody1'), holder.getChild('HeroBody2')];
    for (const body of this.bodies) {
      body.getChild('btn_change').onSwitch(this, actions.swap);
      body.getChild('btn_army').onSwitch(this, actions.swap);
      body.getChild('btn_add').onClick(this, actions.addTroops);
      body.getChild('btn_hero').onSwitch(this, () => this.mode === 'troop' && actions.swap());
    }
  }

  get centred(): Body {
    return this.bodies[this.selectedIdxPage];
  }

  private get bodyX(): number {
    return this.aside ? ASIDE_X + this.extraWidth / 2 : (this.holder.width - this.centred.width) / 2;
  }

  /** How much wider the screen is than the standard width. */
  private get extraWidth(): number {
    return this.holder.width - GameConfig.width;
  }

  /** On screens wider than the standard width, moves the label together with the body while a page is open. */
  private placeLabel(): void {
    this.label.x = this.aside ? this.extraWidth / 2 : 0;
  }

  private get scale(): number {
    return this.aside ? ASIDE_SCALE : 1;
  }

  /** Resets the bodies when the window opens: only the one in the middle is visible. */
  recoverCom(mode: Mode): void {
    this.mode = mode;
    this.aside = false;
    this.placeLabel();
    this.selectedIdxPage = 1;
    this.holder.getChild('HeroBgLoad').url = ResConfig.SHENDIAN_BG;
    this.bodies.forEach((body, i) => {
      Tween.clearAll(body);
      body.visible = i === this.selectedIdxPage;
      body.x = this.bodyX;
      this.scaleTo(body);
    });
  }

  private scaleTo(body: Body): void {
    body.setScale(this.scale, this.scale);
    this.keepButtonSize(body);
  }

  /** Buttons keep their size on a smaller body, so that they can be tapped and read. */
  private keepButtonSize(body: Body): void {
    for (const name of ['btn_change', 'btn_add'] as const) body.getChild(name).setScale(1 / this.scale, 1 / this.scale);
  }

  clear(): void {
    for (const body of this.bodies) Tween.clearAll(body);
    for (const figure of this.figures) {
      figure.skeleton?.destroy();
      figure.id = 0;
      figure.skeleton = null;
    }
  }

  /**
   * Shows a unit. With a `direction` the next body slides in from that side and the old one slides out. `done` is
   * called at the end.
   */
  show(unit: Unit, owned: boolean, direction: -1 | 0 | 1 = 0, done: () => void = () => {}): void {
    if (direction) this.slide(direction, done);
    this.draw(unit, owned);
    if (!direction) done();
  }

  private slide(direction: -1 | 1, done: () => void): void {
    this.onArrived = done;
    const time = numberSetting(SLIDE_MS_SETTING);
    const old = this.centred;
    this.selectedIdxPage = (this.selectedIdxPage + direction + this.bodies.length) % this.bodies.length;
    const next = this.centred;
    next.visible = true;
    next.x = this.bodyX + direction * this.holder.width;
    this.scaleTo(next);
    Tween.clearAll(old);
    Tween.clearAll(next);
    Tween.to(
      old,
      { x: this.bodyX - direction * this.holder.width },
      time,
      Ease.sineOut,
      Callback.of(null, () => (old.visible = false)),
    );
    Tween.to(next, { x: this.bodyX }, time, Ease.sineOut, Callback.of(this, this.finishSlide));
  }

  private finishSlide(): void {
    const { onArrived } = this;
    this.onArrived = null;
    onArrived?.();
  }

  private draw(unit: Unit, owned: boolean): void {
    const body = this.centred;
    const hero = this.mode === 'hero' ? unit.id : ((unit as { ithero?: number }).ithero ?? 0);
    const troop = this.mode === 'troop' ? unit.id : ((unit as Partial<HeroDataClass>).itArmy ?? 0);
    this.drawHero(body, hero);
    const picture = body.getChild('btn_army').getChild('icon');
    picture.url = troop ? ResConfig.getArmyBustUrl(troop) : '';
    body.getChild('btn_army').visible = troop > 0;
    body.getChild('btn_army').x = hero ? TROOPS_X.led : TROOPS_X.alone;
    body.getChild('btn_change').visible = this.mode === 'hero' && troop > 0;
    body.getChild('btn_add').visible =
      this.mode === 'hero' && owned && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);
    body.getChild('btn_bangding').visible = this.mode === 'troop' && hero > 0;
    this.showGroupState(body, owned ? hero : 0);
    this.changeAllObjIndex(body);
    this.getHeroFromCity(body, hero, owned);
  }

  private drawHero(body: Body, id: number): void {
    const figure = this.figures[this.bodies.indexOf(body)];
    body.getChild('btn_hero').visible = id > 0;
    if (figure.id === id && figure.skeleton) return;
    figure.skeleton?.destroy();
    figure.id = id;
    figure.skeleton = id ? SkeletonTemplet.inst.createSkeleton(id) : null;
    if (!figure.skeleton) return;
    figure.skeleton.label = 'NAME_HERO_SPINE_ANI';
    figure.skeleton.scale.set(HERO_SCALE);
    body.getChild('btn_hero').getChild('g_ani').node.addChild(figure.skeleton);
    figure.skeleton.play(0, true);
  }

  /** Redraws the shown unit, for example after its animation file has loaded. */
  refresh(unit: Unit | undefined, owned: boolean): void {
    if (unit) this.draw(unit, owned);
  }

  /**
   * Puts the hero or, in the mode for troops, his troops in front, between the two layers of the ember animation. A
   * hero behind his troops is not animated.
   */
  private changeAllObjIndex(body: Body): void {
    const heroes = this.mode === 'hero';
    const hero = body.getChild('btn_hero');
    const troop = body.getChild('btn_army');
    const behind = body.getChild('ani_hero_b');
    const before = body.getChild('ani_hero_f');
    const layers = heroes ? [troop, behind, hero, before] : [hero, behind, troop, before];
    const lowest = Math.min(...layers.map((layer) => body.getChildIndex(layer)));
    layers.forEach((layer, i) => body.setChildIndex(layer, lowest + i));
    hero.getChild('g_ani').setScale(heroes ? FRONT : HERO_BEHIND, heroes ? FRONT : HERO_BEHIND);
    troop.getChild('icon').setScale(heroes ? TROOP_BEHIND : FRONT, heroes ? TROOP_BEHIND : FRONT);
    const { skeleton } = this.figures[this.bodies.indexOf(body)];
    if (heroes) skeleton?.resume();
    else skeleton?.pause();
    hero.alpha = heroes ? 1 : BEHIND_ALPHA;
    troop.alpha = heroes ? BEHIND_ALPHA : 1;
    body.setPage('c_change', (heroes ? 0 : 1) + (this.aside ? 2 : 0));
  }

  /** Swaps the hero and his troops: those of the new `mode` move to the front. */
  threeChnage(mode: Mode): void {
    this.mode = mode;
    const body = this.centred;
    const hero = body.getChild('btn_hero').getChild('g_ani');
    const troop = body.getChild('btn_army').getChild('icon');
    const from = { hero: hero.scaleX, troop: troop.scaleX };
    this.changeAllObjIndex(body);
    const to = { hero: hero.scaleX, troop: troop.scaleX };
    hero.setScale(from.hero, from.hero);
    troop.setScale(from.troop, from.troop);
    Tween.to(hero, { scaleX: to.hero, scaleY: to.hero }, SWAP_MS);
    Tween.to(troop, { scaleX: to.troop, scaleY: to.troop }, SWAP_MS);
  }

  /** Moves the hero and his troops aside to make room for a page, or back to the middle. */
  setAside(aside: boolean): void {
    if (this.aside === aside) return;
    this.aside = aside;
    this.placeLabel();
    const body = this.centred;
    this.changeAllObjIndex(body);
    Tween.clearAll(body);
    this.finishSlide();
    this.keepButtonSize(body);
    Tween.to(body, { x: this.bodyX, scaleX: this.scale, scaleY: this.scale }, ASIDE_MS, Ease.sineOut);
  }

  /** Called after the window has changed its size. */
  changeCom(): void {
    this.placeLabel();
    if (!Tween.has(this.centred)) this.centred.x = this.bodyX;
  }

  /** Shows where the hero's troop group is while it is away, with a button that calls the group back. */
  private showGroupState(body: Body, heroId: number): void {
    const group = this.mode === 'hero' && heroId ? PlayerGroupsData.getisHeroInGroup(heroId) : null;
    const isAway = !!group && group.nState !== HeroState.NORMAL;
    body.getChild('gp_1').visible = isAway;
    if (!isAway) return;
    body.getChild('text_place').text = placeOf(group);
    body
      .getChild('btn_recall')
      .offAll(this)
      .onClick(this, () => recall(group, heroId));
  }

  private getHeroFromCity(body: Body, heroId: number, owned: boolean): void {
    const line = body.getChild('text_city');
    const city = this.mode === 'hero' && !owned ? PubLogic.getHeroCityID(heroId) : 0;
    line.visible = city > 0 && !ManageBasis.classes.WorldMapData.getCityIsClearance(city);
    if (line.visible) line.text = TemplateReader.getLanguageById(JOINS_AFTER_TEXT, [cityName(city)]);
  }
}
