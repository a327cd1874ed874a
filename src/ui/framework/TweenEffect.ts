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
import { UiRichText } from '../../engine/ui/UiRichText';
import { UiText } from '../../engine/ui/UiText';
import type { FrameHolder } from './ComponentBasis';
import { GameUI } from './GameUI';
import type { ItemEffectTweenData } from './ItemEffectTweenData';
import { ResourcesManager } from './ResourcesManager';
import { SlotControllerType } from './SlotControllerType';

const VALUE_POOL = 'TweenResValue';
const SNAPSHOT: string = 'com_HTMLCanvas';
const FLYING_COMPONENT = 'slot_controller';
const FRAME_MARGIN = 30;
const SNAPSHOT_MS = 1000;
const PULSE_SCALE = 0.2;

type Rolled = { value: number };
type FlyingCom = UiComponent & { findChild(name: 'icon'): UiLoader | null };

const middle = (object: UiObject): PointData => object.localToStage(object.width / 2, object.height / 2);
const stageScale = () => stage.height / GameConfig.height;

/** Short effects above the interface: flying rewards, counting numbers and the tutorial's frame. */
export class TweenEffect {
  private static _inst: TweenEffect | null = null;

  readonly HideControllerArr = new Map<SlotControllerType, UiComponent[]>();
  private slotControll_TowerBattle: FlyingCom | null = null;
  private readonly baseScales = new WeakMap<UiObject, PointData>();

  static get inst(): TweenEffect {
    return (TweenEffect._inst ??= new TweenEffect());
  }

  static clearTweenEffect(): void {
    const shown = TweenEffect.inst.snapshot;
    if (shown) shown.visible = false;
  }

  private get snapshot(): UiObject | null {
    return GameUI.noticeLayer?.findChild(SNAPSHOT) ?? null;
  }

  /**
   * Shrinks a frame from the edges of the stage onto a control. The player cannot tap anything until the frame has
   * arrived.
   */
  createFrameAni(target: UiObject | null, holder: (UiComponent & FrameHolder) | null, duration = 500): void {
    // Pictures and texts cannot have children, so their parent holds the frame.
    const holderOfFrame = target instanceof UiComponent ? target : target?.parent;
    if (!target || !holderOfFrame || !holder) return;
    if (!UiPackage.get('Guide')) {
      // The apps do not preload the UI package 'Guide', so load it and then try again.
      const retry = () => UiPackage.get('Guide') && holder.onStage && this.createFrameAni(target, holder, duration);
      ResourcesManager.inst.AddPackage(['Guide'], Callback.of(this, retry));
      return;
    }
    const frame = UiPackage.create('Guide', 'frame');
    if (!frame) return;
    const place = holderOfFrame.stageToLocal(stage.width / 2, stage.height / 2);
    const centre = middle(target);
    const end = holderOfFrame.stageToLocal(centre.x, centre.y);
    frame.name = 'frameAniByGuide';
    frame.setPivot(0.5, 0.5, true);
    frame.setXY(place.x, place.y);
    frame.setSize(stage.width + FRAME_MARGIN, stage.height + FRAME_MARGIN);
    holderOfFrame.addChild(frame);
    const mask = UiPackage.create('Common', 'DialogMask');
    if (mask) {
      mask.alpha = 0;
      mask.setSize(stage.width, stage.height);
      holder.addChild(mask);
      // This invisible mask blocks taps until the frame has arrived. Its own timer removes it, because the frame is
      // removed early if the panel closes meanwhile.
      timer.once(duration, mask, mask.dispose);
    }
    holder.ObjtargetCom?.dispose();
    holder.ObjtargetCom = frame;
    const to = {
      ...end,
      width: target.width + FRAME_MARGIN,
      height: target.height + FRAME_MARGIN,
    };
    Tween.to(
      frame,
      to,
      duration,
      Ease.linear,
      Callback.of(null, () => void Object.assign(frame, { TweenCompleted: true })),
    );
  }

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
    Tween.to(text, { scaleX: 1.5, scaleY: 1.5 }, 500);
    Tween.to(
      text,
      { scaleX: 1, scaleY: 1 },
      500,
      Ease.linear,
      Callback.of(null, () => {
        text.removeFromParent();
        Pool.recover(VALUE_POOL, text);
      }),
      500,
    );
  }

  // Rewards that fly to a control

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

  private launch(flying: FlyingCom, reward: ItemEffectTweenData, type: SlotControllerType): void {
    const { dropCom, targetCom, handler } = reward;
    const from = dropCom ? middle(dropCom) : { x: reward.dropComX, y: reward.dropComY };
    flying.setXY(from.x + (dropCom ? reward.dropOffsetX : 0), from.y);
    GameUI.noticeLayer.addChild(flying);
    this.createTargetCom(targetCom, (reward.isShowBtn && !!dropCom) || reward.isForceShowTargetCom);
    if (this.snapshot) timer.clear(this, this._disposeSprite);
    this.fly(flying, targetCom, type, handler, reward.delay);
  }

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

  private createGetItemEffectPlay(
    flying: FlyingCom,
    target: UiObject | null,
    type: SlotControllerType,
    handler: Callback | null,
  ): void {
    const arrive = Callback.of(null, () => this.onTweenComplete(flying, type, handler));
    const leave = () => {
      if (!target || target.isDisposed) {
        arrive.run();
        return;
      }
      const path = flying.findTransition('fly');
      path?.play();
      const to = middle(target);
      Tween.to(flying, { x: to.x, y: to.y }, (path?.duration ?? 0.4) * 1000, Ease.linear, arrive);
    };
    const out = flying.findTransition('out');
    if (out) out.play(Callback.of(null, leave));
    else leave();
  }

  private onTweenComplete(flying: FlyingCom, type = SlotControllerType.OTHER, handler: Callback | null = null): void {
    if (type === SlotControllerType.OTHER) flying.dispose();
    else {
      flying.removeFromParent();
      if (type === SlotControllerType.SCREENSHOT) this.clearIcon(flying);
      this.freeComponents(type).push(flying);
    }
    handler?.run();
    this.pulse();
  }

  private pulse(): void {
    const shown = this.snapshot;
    if (!shown) return;
    const base = this.baseScales.get(shown) ?? { x: 1, y: 1 };
    Tween.clearAll(shown);
    Tween.to(shown, { scaleX: base.x + PULSE_SCALE, scaleY: base.y + PULSE_SCALE }, 100);
    Tween.to(shown, { scaleX: base.x, scaleY: base.y }, 100, Ease.linear, undefined, 100);
    timer.once(SNAPSHOT_MS, this, this._disposeSprite);
  }

  /** Shows a picture of the control above everything, so that the player sees the rewards arrive there. */
  createTargetCom(target: UiObject | null, condition = true): void {
    if (!condition || !target || this.snapshot) return;
    const picture = this.picture(target);
    const scale = target.stageScale;
    const place = middle(target);
    picture.name = SNAPSHOT;
    picture.setPivot(0.5, 0.5, true);
    picture.setScale(scale, scale);
    picture.setXY(place.x, place.y);
    this.baseScales.set(picture, { x: scale, y: scale });
    GameUI.noticeLayer.addChild(picture);
  }

  private _disposeSprite(): void {
    const shown = this.snapshot;
    if (shown) Tween.clearAll(shown);
    shown?.dispose();
  }

  /**
   * Lets pictures of the rows of a list fly to a control, then calls `next`. Unless `keepVisible` is set, each row is
   * hidden until its picture has arrived.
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
    list.children.forEach((row, index) => {
      const picture = this.picture(row);
      const place = row.localToStage(0, 0);
      const flying = this.take(SlotControllerType.SCREENSHOT);
      if (!flying) {
        picture.dispose();
        return;
      }
      row.visible = keepVisible;
      flying.setPivot(0, 0);
      flying.setScale(stageScale(), stageScale());
      flying.setXY(place.x, place.y);
      GameUI.noticeLayer.addChild(flying);
      this.clearIcon(flying);
      this.putPicture(flying, picture);
      const giveBack = Callback.of(null, () => void (row.visible = true));
      this.fly(flying, target, SlotControllerType.SCREENSHOT, giveBack, together ? 0 : 200 * index);
    });
    const { length } = list.children;
    this.createTargetCom(target, length > 0);
    if (next) timer.once(together ? 800 : 200 * (length - 1) + 600, caller ?? this, next, args);
  }

  createTowerBattleEffect(strike: {
    sourceCom: UiObject;
    tarTeam: UiComponent;
    aniCom?: string;
    handle?: Callback;
  }): void {
    const { sourceCom, tarTeam, handle } = strike;
    const flying = (this.slotControll_TowerBattle ??= UiPackage.create(
      'Common',
      strike.aniCom || FLYING_COMPONENT,
    ) as FlyingCom | null);
    if (!flying) {
      handle?.run();
      return;
    }
    const from = sourceCom.localToStage(0, 0);
    const to = tarTeam.localToStage(0, tarTeam.height - 60);
    const icon = flying.findChild('icon');
    flying.touchable = false;
    flying.setPivot(0, 0);
    flying.setXY(from.x, from.y);
    flying.setScale(stageScale(), stageScale());
    GameUI.noticeLayer.addChild(flying);
    this.clearIcon(flying);
    if (icon) icon.alpha = 1;
    this.putPicture(flying, this.picture(sourceCom, 100));
    const land = () => {
      Tween.to(
        flying,
        { x: to.x, y: to.y },
        200,
        Ease.linear,
        Callback.of(null, () => {
          tarTeam.findTransition('beaten')?.play();
          Tween.to(
            flying,
            { x: from.x, y: from.y },
            250,
            Ease.linear,
            Callback.of(null, () => {
              this.clearIcon(flying);
              flying.removeFromParent();
            }),
          );
          if (icon) Tween.to(icon, { y: 0, scaleX: 1, scaleY: 1 }, 250, Ease.linear, handle);
          else handle?.run();
        }),
      );
    };
    const out = flying.findTransition('strike');
    if (out) out.play(Callback.of(null, land));
    else land();
  }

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
    Tween.to(com, { scaleX: 0.6, scaleY: 0.6, x: drop.dropX, y: drop.dropY }, 400, Ease.linear, undefined, delay);
    Tween.to(
      com,
      { x: drop.targetX, y: drop.targetY, alpha: 0.2 },
      450,
      Ease.sineOut,
      Callback.of(com, com.dispose),
      1500 + delay,
    );
  }

  /**
   * Counts a number up or down on the screen. Returns the animated objects, so that the caller can stop their tweens.
   */
  playNum(from: number, to: number, component: UiObject, duration = 300, showDifference = true, style = 1): Rolled[] {
    const rolled: Rolled[] = [];
    const isText = component instanceof UiText;
    const whole = component as UiComponent;
    const text = isText ? component : whole.findChild('text_power');
    if (showDifference && !isText) {
      whole.setPage('c_showadd', to > from ? 1 : 2);
      const added = whole.findChild('text_addpower') as UiText | null;
      if (added) added.text = (to > from ? '+' : '-') + Math.abs(to - from);
      const shown = { value: 0 };
      rolled.push(shown);
      Tween.to(
        shown,
        { value: 1 },
        duration + 700,
        Ease.linear,
        Callback.of(null, () => {
          if (!whole.isDisposed) whole.setPage('c_showadd', 0);
        }),
      );
    }
    if (!text) return rolled;
    const show = (value: number) => {
      const shown = Math.trunc(value);
      const isPlain = isText && !(component instanceof UiRichText);
      const short = style === 1 ? ComFunConfig.frameValue2(shown) : ComFunConfig.frameValue(shown);
      (text as UiText).text = isPlain ? String(shown) : short;
    };
    let value = from;
    const holder: Rolled = {
      get value() {
        return value;
      },
      set value(next: number) {
        value = next;
        if (!text.isDisposed) show(next);
      },
    };
    show(from);
    rolled.push(holder);
    Tween.to(holder, { value: to }, duration);
    return rolled;
  }

  createTaxesEffect(parent: UiComponent, place: PointData, text: string, color: string, fontSize = 18): void {
    const label = new UiText();
    label.setPivot(0.5, 0.5, true);
    label.fontSize = fontSize;
    label.color = color;
    label.text = text;
    label.sortingOrder = 1;
    label.setXY(place.x, place.y);
    parent.addChild(label);
    Tween.to(
      label,
      { y: place.y - 104, alpha: 0 },
      500,
      Ease.linear,
      Callback.of(null, () => {
        label.dispose();
        this.pulse();
      }),
      250,
    );
  }

  // Creating and reusing the components that fly

  private freeComponents(type: SlotControllerType): UiComponent[] {
    let free = this.HideControllerArr.get(type);
    if (!free) this.HideControllerArr.set(type, (free = []));
    return free;
  }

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
