import type { PointData } from 'pixi.js';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { type BoundArgs, Callback, type Fn } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { Pool } from '../../engine/Pool';
import { Snapshot } from '../../engine/Snapshot';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { UiText } from '../../engine/ui/UiText';
import { centreOf } from './centreOf';
import type { FrameHolder } from './ComponentBasis';
import { GameUI } from './GameUI';
import type { ItemEffectTweenData } from './ItemEffectTweenData';
import { type Rolled, rollNumber } from './rollNumber';
import { SlotControllerType } from './SlotControllerType';
import { frameControl } from './tutorialFrame';

const VALUE_POOL = 'TweenResValue';
const SNAPSHOT: string = 'com_HTMLCanvas';
const FLYING_COMPONENT = 'slot_controller';
/** Milliseconds for which the picture of a control stays after the last reward has arrived there. */
const SNAPSHOT_MS = 1000;
/** A reward that arrives enlarges the picture of the control by this much for a moment. */
const PULSE_SCALE = 0.2;
/** Milliseconds between the starts of rows that fly one after another. */
const ROW_DELAY_MS = 200;
/** Milliseconds that a row needs to reach its target, when it flies alone or together with all others. */
const ROW_FLIGHT_MS = 600;
const ALL_ROWS_FLIGHT_MS = 800;
/** Seconds for which a reward flies if its component has no transition "fly". */
const DEFAULT_FLIGHT_SECONDS = 0.4;
/** Height of the picture of a team in the tower, in pixels. */
const TEAM_HEIGHT = 100;
/** Distance in pixels from the lower edge of the attacked team to the point that is hit. */
const HIT_HEIGHT = 60;

type FlyingCom = UiComponent & { findChild(name: 'icon'): UiLoader | null };

const stageScale = () => stage.height / GameConfig.height;

/**
 * Short effects above the interface. Most of them let something fly to a control, for example a reward to the button of
 * the bag.
 *
 * A flying component is taken from those that have finished an earlier flight (`take`). After its delay (`fly`), the
 * component appears and moves to the control (`createGetItemEffectPlay`). `onTweenComplete` keeps the component for the
 * next flight. A window may cover the control, so a picture of the control can be shown above everything
 * (`createTargetCom`). The picture is enlarged for a moment at each arrival.
 */
export class TweenEffect {
  private static _inst: TweenEffect | null = null;

  /** Components that have finished their flight and wait for the next one. */
  readonly HideControllerArr = new Map<SlotControllerType, UiComponent[]>();
  private slotControll_TowerBattle: FlyingCom | null = null;
  /** Scales of the pictures of controls while they are not enlarged. */
  private readonly baseScales = new WeakMap<UiObject, PointData>();

  static get inst(): TweenEffect {
    return (TweenEffect._inst ??= new TweenEffect());
  }

  static clearTweenEffect(): void {
    const shown = TweenEffect.inst.targetPicture;
    if (shown) shown.visible = false;
  }

  /** The picture of the control to which rewards are flying, or null. */
  private get targetPicture(): UiObject | null {
    return GameUI.noticeLayer?.findChild(SNAPSHOT) ?? null;
  }

  /** Shrinks the tutorial's frame onto the control that the player must tap. See `frameControl`. */
  createFrameAni(target: UiObject | null, holder: (UiComponent & FrameHolder) | null, duration = 500): void {
    frameControl(target, holder, duration);
  }

  /** Lets the icon of an item fly from one point to another while it shrinks. */
  createItemIconTo(
    item: number,
    count: number,
    from: PointData,
    to: PointData,
    parent: UiComponent = GameUI.noticeLayer,
  ): void {
    const slot = TweenEffect.makeSlot(`${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`);
    if (!slot) return;
    slot.name = 'createItemIconTo';
    slot.setPivot(0.5, 0.5, true);
    slot.setXY(from.x, from.y);
    parent.addChild(slot);
    Tween.to(slot, { x: to.x, y: to.y, scaleX: 0.3, scaleY: 0.3 }, 300, Ease.linear, Callback.of(slot, slot.dispose));
  }

  /** Shows for a second how much has been gained or lost, for example "+500" at a resource bar. */
  createResValueUpdate(
    amount: number,
    x: number,
    y: number,
    parent: UiComponent | null = null,
    color = '#F3F094',
  ): void {
    const text = Pool.take(VALUE_POOL, () => new UiText());
    text.name = 'textField';
    text.setPivot(0.5, 0.5, true);
    text.fontSize = 24;
    text.setScale(1, 1);
    text.setXY(x, y);
    text.text = (amount >= 0 ? '+' : '-') + ComFunConfig.frameValue2(Math.abs(amount));
    text.color = color;
    text.strokeColor = '#1B4B43';
    text.sortingOrder = parent ? 1 : 0;
    (parent ?? GameUI.noticeLayer).addChild(text);
    const remove = () => {
      text.removeFromParent();
      Pool.recover(VALUE_POOL, text);
    };

    // The text grows and shrinks again.
    const halfMs = 500;
    Tween.to(text, { scaleX: 1.5, scaleY: 1.5 }, halfMs);
    Tween.to(text, { scaleX: 1, scaleY: 1 }, halfMs, Ease.linear, Callback.of(null, remove), halfMs);
  }

  // Rewards that fly to a control

  /** Lets the icon of a reward fly to the control with which the player finds the reward later. */
  createGetItemEffect(reward: ItemEffectTweenData): void {
    const flying = this.take(SlotControllerType.ICON, reward.aniCom);
    if (!flying) return;
    const icon = flying.findChild('icon');
    if (icon) icon.component = TweenEffect.makeSlot(reward.data);
    const scale = reward.dropCom?.stageScale ?? 1;
    flying.setScale(scale, scale);
    this.launch(flying, reward, SlotControllerType.ICON);
  }

  createGetStarEffect(reward: ItemEffectTweenData): void {
    const flying = this.take(SlotControllerType.STAR, reward.aniCom);
    if (!flying) return;
    const icon = flying.findChild('icon');
    if (icon) icon.url = 'ui://Common/star_on';
    flying.setScale(stageScale(), stageScale());
    this.launch(flying, reward, SlotControllerType.STAR);
  }

  /** Places the component where the reward was won, and starts its flight. */
  private launch(flying: FlyingCom, reward: ItemEffectTweenData, type: SlotControllerType): void {
    const { dropCom, targetCom, handler } = reward;
    if (dropCom) {
      const start = centreOf(dropCom);
      flying.setXY(start.x + reward.dropOffsetX, start.y);
    } else flying.setXY(reward.dropComX, reward.dropComY);
    GameUI.noticeLayer.addChild(flying);
    this.createTargetCom(targetCom, showsTarget(reward));
    // An earlier reward may have arrived already. The picture of the control stays until this one has arrived, too.
    timer.clear(this, this._disposeSprite);
    this.fly(flying, targetCom, type, handler, reward.delay);
  }

  /** Starts a flight after `delay` milliseconds. The component is invisible until then. */
  private fly(
    flying: FlyingCom,
    target: UiObject | null,
    type: SlotControllerType,
    handler: Callback | null,
    delay: number,
  ): void {
    const start = () => {
      flying.alpha = 1;
      this.createGetItemEffectPlay(flying, target, type, handler);
    };
    if (delay <= 0) {
      start();
      return;
    }
    flying.alpha = 0;
    timer.once(delay, flying, start);
  }

  /** Shows the component with its transition "out", then lets it fly to the target. */
  private createGetItemEffectPlay(
    flying: FlyingCom,
    target: UiObject | null,
    type: SlotControllerType,
    handler: Callback | null,
  ): void {
    const arrive = Callback.of(null, () => this.onTweenComplete(flying, type, handler));
    const flyToTarget = () => flyTo(target, flying, arrive);
    // Some components have no such transition.
    const appearing = flying.findTransition('out');
    if (appearing) appearing.play(Callback.of(null, flyToTarget));
    else flyToTarget();
  }

  /** Called when a component has reached its target. Keeps the component for the next flight of the same type. */
  private onTweenComplete(flying: FlyingCom, type = SlotControllerType.OTHER, handler: Callback | null = null): void {
    if (type === SlotControllerType.OTHER) flying.dispose();
    else {
      flying.removeFromParent();
      if (type === SlotControllerType.SCREENSHOT) this.clearIcon(flying);
      this.freeComponents(type).push(flying);
    }
    handler?.run();
    // Enlarges the picture of the target for a moment.
    this.pulse();
  }

  /** Enlarges the picture of the control for a moment, because a reward has arrived there. */
  private pulse(): void {
    const picture = this.targetPicture;
    if (!picture) return;
    const base = this.baseScales.get(picture) ?? { x: 1, y: 1 };
    Tween.clearAll(picture);
    Tween.to(picture, { scaleX: base.x + PULSE_SCALE, scaleY: base.y + PULSE_SCALE }, 100);
    Tween.to(picture, { scaleX: base.x, scaleY: base.y }, 100, Ease.linear, undefined, 100);
    timer.once(SNAPSHOT_MS, this, this._disposeSprite);
  }

  /** Shows a picture of the control above everything, so that the player sees the rewards arrive there. */
  createTargetCom(target: UiObject | null, condition = true): void {
    if (!condition || !target || this.targetPicture) return;
    const picture = this.picture(target);
    const scale = target.stageScale;
    const centre = centreOf(target);
    picture.name = SNAPSHOT;
    picture.setPivot(0.5, 0.5, true);
    picture.setScale(scale, scale);
    picture.setXY(centre.x, centre.y);
    this.baseScales.set(picture, { x: scale, y: scale });
    GameUI.noticeLayer.addChild(picture);
  }

  private _disposeSprite(): void {
    const shown = this.targetPicture;
    if (shown) Tween.clearAll(shown);
    shown?.dispose();
  }

  /**
   * Lets pictures of the rows of a list fly to a control, then calls `next`. Unless `keepVisible` is set, each row is
   * hidden until its picture has arrived. `together`: all rows fly at once, not one after another.
   */
  ListItemMoveObj<Next extends Fn>(
    list: UiComponent,
    target: UiObject,
    caller: object | null,
    next: Next | null,
    args: BoundArgs<Next> = [],
    keepVisible = false,
    together = true,
  ): void {
    const rows = list.children;
    const msBetweenRows = together ? 0 : ROW_DELAY_MS;
    rows.forEach((row, index) => this.flyRow(row, target, { isHidden: !keepVisible, delay: msBetweenRows * index }));
    if (rows.length) this.createTargetCom(target);
    const msToLastStart = msBetweenRows * (rows.length - 1);
    const flightMs = together ? ALL_ROWS_FLIGHT_MS : ROW_FLIGHT_MS;
    if (next) timer.once(msToLastStart + flightMs, caller ?? this, next, args);
  }

  /** Lets a picture of a row fly to a control. `isHidden` hides the row itself until the picture has arrived. */
  private flyRow(row: UiObject, target: UiObject, { isHidden, delay }: { isHidden: boolean; delay: number }): void {
    const flying = this.take(SlotControllerType.SCREENSHOT);
    if (!flying) return;
    const picture = this.picture(row);
    row.visible = !isHidden;
    this.showAt(flying, row.localToStage(0, 0));
    this.putPicture(flying, picture);
    const showRow = Callback.of(null, () => void (row.visible = true));
    this.fly(flying, target, SlotControllerType.SCREENSHOT, showRow, delay);
  }

  /**
   * Animation of an attack in the tower: a picture of the player's team (`sourceCom`) strikes the enemy team
   * (`tarTeam`) and returns. Then `handle` runs.
   */
  createTowerBattleEffect(strike: {
    sourceCom: UiObject;
    tarTeam: UiComponent;
    aniCom?: string;
    handle?: Callback;
  }): void {
    const { sourceCom: team, tarTeam, aniCom: componentName, handle } = strike;
    // Created at the first attack, and reused later.
    const flying = (this.slotControll_TowerBattle ??= UiPackage.create(
      'Common',
      componentName || FLYING_COMPONENT,
    ) as FlyingCom | null);
    if (!flying) {
      handle?.run();
      return;
    }

    const start = team.localToStage(0, 0);
    const hit = tarTeam.localToStage(0, tarTeam.height - HIT_HEIGHT);
    flying.touchable = false;
    this.showAt(flying, start);
    const icon = flying.findChild('icon');
    if (icon) icon.alpha = 1;
    this.putPicture(flying, this.picture(team, TEAM_HEIGHT));

    const attack = () => Tween.to(flying, { x: hit.x, y: hit.y }, 200, Ease.linear, Callback.of(null, beatEnemy));
    const beatEnemy = () => {
      tarTeam.findTransition('beaten')?.play();
      this.returnFromStrike(flying, start, handle);
    };
    const swing = flying.findTransition('strike');
    if (swing) swing.play(Callback.of(null, attack));
    else attack();
  }

  /** The team flies back and becomes invisible. Then `handle` runs. */
  private returnFromStrike(flying: FlyingCom, start: PointData, handle?: Callback): void {
    const remove = () => {
      this.clearIcon(flying);
      flying.removeFromParent();
    };
    const returnMs = 250;
    Tween.to(flying, { x: start.x, y: start.y }, returnMs, Ease.linear, Callback.of(null, remove));
    const icon = flying.findChild('icon');
    // The transition "strike" has moved and scaled the icon.
    if (icon) Tween.to(icon, { y: 0, scaleX: 1, scaleY: 1 }, returnMs, Ease.linear, handle);
    else handle?.run();
  }

  /** Lets a won item fall to the ground, lie there for a second and slide to its target. Then removes the component. */
  createDropItemEffect(drop: {
    com: UiObject;
    delay?: number;
    dropX: number;
    dropY: number;
    targetX: number;
    targetY: number;
  }): void {
    const { com, delay = 0 } = drop;
    if (delay > 0) {
      com.alpha = 0;
      timer.once(delay, com, () => (com.alpha = 1));
    }
    // Falls to the ground.
    Tween.to(com, { scaleX: 0.6, scaleY: 0.6, x: drop.dropX, y: drop.dropY }, 400, Ease.linear, undefined, delay);
    // Slides to the target.
    Tween.to(
      com,
      { x: drop.targetX, y: drop.targetY, alpha: 0.2 },
      450,
      Ease.sineOut,
      Callback.of(com, com.dispose),
      1500 + delay,
    );
  }

  /** Counts a number up or down on the screen. See `rollNumber`. */
  playNum(from: number, to: number, component: UiObject, duration = 300, showDifference = true, _style = 1): Rolled[] {
    return rollNumber(from, to, component, duration, showDifference);
  }

  /** Shows a text that rises and fades, for example the taxes that a building has paid. */
  createTaxesEffect(parent: UiComponent, place: PointData, text: string, color: string, fontSize = 18): void {
    const label = new UiText();
    label.setPivot(0.5, 0.5, true);
    label.fontSize = fontSize;
    label.color = color;
    label.text = text;
    label.sortingOrder = 1;
    label.setXY(place.x, place.y);
    parent.addChild(label);
    const remove = () => {
      label.dispose();
      // The control that receives the taxes is enlarged for a moment, if its picture is shown.
      this.pulse();
    };
    const [rise, durationMs, delayMs] = [104, 500, 250];
    Tween.to(label, { y: place.y - rise, alpha: 0 }, durationMs, Ease.linear, Callback.of(null, remove), delayMs);
  }

  // Creating and reusing the components that fly

  private freeComponents(type: SlotControllerType): UiComponent[] {
    let free = this.HideControllerArr.get(type);
    if (!free) this.HideControllerArr.set(type, (free = []));
    return free;
  }

  /** Returns a component that can fly: one that has finished an earlier flight, or a new one called `name`. */
  private take(type: SlotControllerType, name = ''): FlyingCom | null {
    const flying = (this.freeComponents(type).pop() ??
      UiPackage.create('Common', name || FLYING_COMPONENT)) as FlyingCom | null;
    if (!flying) return null;
    flying.setPivot(0.5, 0.5, true);
    flying.touchable = false;
    flying.alpha = 1;
    return flying;
  }

  /** Creates the icon of a reward entry. Set in `src/ui/widgets/register.ts`. */
  static makeSlot: (entry: string) => UiComponent | null = () => null;

  /** Shows the component above everything, without its former content. `corner` is its upper left corner. */
  private showAt(flying: FlyingCom, corner: PointData): void {
    flying.setPivot(0, 0);
    flying.setScale(stageScale(), stageScale());
    flying.setXY(corner.x, corner.y);
    GameUI.noticeLayer.addChild(flying);
    this.clearIcon(flying);
  }

  private picture(object: UiObject, height = object.height): UiObject {
    const picture = new UiObject(new Snapshot(object.node, object.width, height));
    picture.setSize(object.width, height);
    return picture;
  }

  private putPicture(flying: FlyingCom, picture: UiObject): void {
    picture.name = SNAPSHOT;
    flying.addChild(picture);
  }

  private clearIcon(flying: FlyingCom): void {
    const icon = flying.findChild('icon');
    if (icon) icon.url = '';
    flying.findChild(SNAPSHOT)?.dispose();
  }
}

/** Whether to show a picture of the control above everything until the reward arrives there. */
function showsTarget({ isForceShowTargetCom, isShowBtn, dropCom }: ItemEffectTweenData): boolean {
  return isForceShowTargetCom || (isShowBtn && !!dropCom);
}

/** Lets a component fly to the target. If the target is gone, the flight ends at once. */
function flyTo(target: UiObject | null, flying: FlyingCom, arrive: Callback): void {
  if (!target || target.isDisposed) {
    arrive.run();
    return;
  }
  const flight = flying.findTransition('fly');
  flight?.play();
  const seconds = flight?.duration ?? DEFAULT_FLIGHT_SECONDS;
  const end = centreOf(target);
  Tween.to(flying, { x: end.x, y: end.y }, seconds * 1000, Ease.linear, arrive);
}
