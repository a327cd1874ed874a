import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameConfig } from '../../../core/GameConfig';
import { numberSetting } from '../../../core/numberSetting';
import { ResConfig } from '../../../core/ResConfig';
import { Callback } from '../../../engine/Callback';
import { Ease } from '../../../engine/Ease';
import { Tween } from '../../../engine/Tween';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import { gradeOf, type Mode, type Unit } from './unitList';
import { arrangeBody, type Body, BodyHeroes, getHeroFromCity, showGroupState } from './body';

const SLIDE_MS_SETTING = 202005;
const ASIDE_MS = 250;
const SWAP_MS = 500;
/** Horizontal position and scale of the hero with his troops while a page is open beside them. */
const ASIDE_X = 2;
const ASIDE_SCALE = 0.74;

/** Pages of the controller "c_change": who stands in front, and whether a page is open beside them. */
enum Front {
  HERO,
  TROOPS,
  HERO_ASIDE,
  TROOPS_ASIDE,
}

interface BodyActions {
  /** Shows the troops in place of their hero, or the hero in place of his troops. */
  swap(): void;
  /** Opens the choice of troops for the hero. */
  addTroops(): void;
}

/**
 * The large pictures of the window: a hero and his troops, one of them in front. They are on a body, of which there are
 * three, so that the next unit can slide in while the previous one slides out (`show`). `threeChnage` swaps the hero and
 * his troops with an animation; `changeAllObjIndex` puts them in their places at once. `setAside` makes room for a page,
 * or moves the body back to the middle.
 */
export class UnitBodies {
  readonly bodies: Body[];
  /** Index of the body that is shown. */
  selectedIdxPage = 1;
  /** Whether heroes are in front, or their troops. */
  private mode: Mode = 'hero';
  /** Whether a page is open beside the body. */
  private aside = false;
  /** Called once the new body has slid in, or its slide has been cancelled. */
  private onArrived: (() => void) | null = null;
  private readonly heroes = new BodyHeroes();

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
      // A hero who stands in front stays there.
      body.getChild('btn_hero').onSwitch(this, () => this.mode === 'troop' && actions.swap());
    }
  }

  get shownBody(): Body {
    return this.bodies[this.selectedIdxPage];
  }

  /** Resets the bodies when the window opens: only the one in the middle is visible. */
  recoverCom(mode: Mode): void {
    this.mode = mode;
    this.aside = false;
    this.placeLabel();
    // The second of the three bodies is the one in the middle.
    this.selectedIdxPage = 1;
    this.holder.getChild('HeroBgLoad').url = ResConfig.SHENDIAN_BG;
    this.bodies.forEach((body, i) => {
      Tween.clearAll(body);
      body.visible = i === this.selectedIdxPage;
      body.x = this.bodyX;
      this.scaleTo(body);
    });
  }

  /** Called when the window closes. */
  clear(): void {
    for (const body of this.bodies) Tween.clearAll(body);
    for (const body of this.bodies) this.heroes.remove(body);
  }

  /**
   * Shows a unit. With a `direction` the next body slides in from that side and the old one slides out. `done` is
   * called at the end.
   */
  show(unit: Unit, owned: boolean, direction: -1 | 0 | 1 = 0, done: () => void = () => {}): void {
    if (!direction) {
      this.draw(unit, owned);
      done();
      return;
    }

    this.onArrived = done;
    const slideMs = numberSetting(SLIDE_MS_SETTING);
    const distance = direction * this.holder.width;
    const { bodies, selectedIdxPage: oldIndex } = this;
    const nextIndex = (oldIndex + direction + bodies.length) % bodies.length;
    const [oldBody, nextBody] = [bodies[oldIndex], bodies[nextIndex]];
    this.selectedIdxPage = nextIndex;
    // The place of the new body.
    const { bodyX } = this;
    nextBody.visible = true;
    nextBody.x = bodyX + distance;
    this.scaleTo(nextBody);
    Tween.clearAll(oldBody);
    Tween.clearAll(nextBody);
    const hideOldBody = Callback.of(null, () => (oldBody.visible = false));
    Tween.to(oldBody, { x: bodyX - distance }, slideMs, Ease.sineOut, hideOldBody);
    Tween.to(nextBody, { x: bodyX }, slideMs, Ease.sineOut, Callback.of(this, this.finishSlide));
    this.draw(unit, owned);
  }

  /** Called when the new body has arrived, or when `setAside` has stopped it on its way. */
  private finishSlide(): void {
    const { onArrived } = this;
    this.onArrived = null;
    onArrived?.();
  }

  /** Draws a hero with his troops, or troops with the hero who leads them. */
  private draw(unit: Unit, owned: boolean): void {
    const body = this.shownBody;
    const isHeroInFront = this.mode === 'hero';
    // 0 for a hero without troops, or troops without a hero.
    const { itArmy: troopsOfHero = 0, ithero: leaderOfTroops = 0 } = unit as { itArmy?: number; ithero?: number };
    const heroId = isHeroInFront ? unit.id : leaderOfTroops;
    const troopId = isHeroInFront ? troopsOfHero : unit.id;
    this.heroes.show(body, heroId);
    const troops = body.getChild('btn_army');
    troops.getChild('icon').url = troopId ? ResConfig.getArmyBustUrl(troopId) : '';
    troops.visible = troopId > 0;

    // A hero has a button that shows his troops, and one that gives him troops. Troops only have a mark that says that
    // a hero leads them.
    body.getChild('btn_change').visible = isHeroInFront && troopId > 0;
    body.getChild('btn_add').visible =
      isHeroInFront && owned && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);
    body.getChild('btn_bangding').visible = !isHeroInFront && heroId > 0;
    body.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(gradeOf(unit));
    showGroupState(body, isHeroInFront && owned ? heroId : 0);
    this.changeAllObjIndex(body);
    // Names the city that the player must conquer to win a missing hero, if there is one.
    getHeroFromCity(body, isHeroInFront && !owned ? heroId : 0);
  }

  /** Redraws the shown unit, for example after its animation file has loaded. */
  refresh(unit: Unit | undefined, owned: boolean): void {
    if (unit) this.draw(unit, owned);
  }

  /** Puts the hero or, in the mode for troops, his troops in front. A hero behind his troops is not animated. */
  private changeAllObjIndex(body: Body): void {
    const isHeroInFront = this.mode === 'hero';
    arrangeBody(body, isHeroInFront);
    this.heroes.setMoving(body, isHeroInFront);
    const [inMiddle, aside] = isHeroInFront ? [Front.HERO, Front.HERO_ASIDE] : [Front.TROOPS, Front.TROOPS_ASIDE];
    body.setPage('c_change', this.aside ? aside : inMiddle);
  }

  /** Swaps the hero and his troops: those of the new `mode` move to the front. */
  threeChnage(mode: Mode): void {
    this.mode = mode;
    const body = this.shownBody;
    const [hero, troops] = [body.getChild('btn_hero'), body.getChild('btn_army')];
    const pictures = [hero.getChild('g_ani'), troops.getChild('icon')];
    for (const object of [hero, troops, ...pictures]) Tween.clearAll(object);
    const scalesBefore = pictures.map((picture) => picture.scaleX);
    const positionsBefore = [hero.x, troops.x];
    this.changeAllObjIndex(body);

    // The pictures have their new sizes and places at once. Go back to the old ones, and animate the change.
    for (const [i, picture] of pictures.entries()) {
      const newScale = picture.scaleX;
      picture.setScale(scalesBefore[i], scalesBefore[i]);
      Tween.to(picture, { scaleX: newScale, scaleY: newScale }, SWAP_MS);
    }
    for (const [i, button] of [hero, troops].entries()) {
      const newX = button.x;
      button.x = positionsBefore[i];
      Tween.to(button, { x: newX }, SWAP_MS);
    }
  }

  /** Moves the hero and his troops aside to make room for a page, or back to the middle. */
  setAside(aside: boolean): void {
    if (this.aside === aside) return;
    this.aside = aside;
    this.placeLabel();
    const { shownBody } = this;
    // Sets the page of the body for its new place.
    this.changeAllObjIndex(shownBody);
    // The body may still be sliding in. The stopped movement does not call `finishSlide` itself.
    Tween.clearAll(shownBody);
    this.finishSlide();
    // The body changes its size, but its buttons do not.
    this.keepButtonSize(shownBody);
    Tween.to(shownBody, { x: this.bodyX, scaleX: this.bodyScale, scaleY: this.bodyScale }, ASIDE_MS, Ease.sineOut);
  }

  /** Called after the window has changed its size. */
  changeCom(): void {
    this.placeLabel();
    if (!Tween.has(this.shownBody)) this.shownBody.x = this.bodyX;
  }

  // Place and size of the shown body: smaller and at the left while a page is open beside it

  private get bodyX(): number {
    return this.aside ? ASIDE_X + this.extraWidth / 2 : (this.holder.width - this.shownBody.width) / 2;
  }

  private get bodyScale(): number {
    return this.aside ? ASIDE_SCALE : 1;
  }

  /** How much wider the screen is than the standard width. */
  private get extraWidth(): number {
    return this.holder.width - GameConfig.width;
  }

  /** On screens wider than the standard width, moves the label together with the body while a page is open. */
  private placeLabel(): void {
    this.label.x = this.aside ? this.extraWidth / 2 : 0;
  }

  private scaleTo(body: Body): void {
    body.setScale(this.bodyScale, this.bodyScale);
    this.keepButtonSize(body);
  }

  /** Buttons keep their size on a smaller body, so that they can be tapped and read. */
  private keepButtonSize(body: Body): void {
    for (const name of ['btn_change', 'btn_add'] as const)
      body.getChild(name).setScale(1 / this.bodyScale, 1 / this.bodyScale);
  }
}
