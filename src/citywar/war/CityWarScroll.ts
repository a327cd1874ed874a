import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { MapDrag } from '../../ui/framework/MapDrag';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityWarLogic } from '../CityWarLogic';
import { TutorialWar } from './CityWarData';
import type { CityWarDisUnit } from './CityWarDisUnit';
import { isAtWar } from './joining';
import { clamp } from '../../engine/clamp';
import { Party } from './lineRules';
import type { UiOf } from '../../engine/ui/UiComponent';

/** Width of the battlefield in pixels. On narrower screens the player can scroll it. */
export const FIELD_WIDTH = 2350;
const SCROLL_MS = 1000;
/** Pixels between the front and the left edge of the screen, where the attackers stand. */
const SPACE_BEHIND_FRONT = 360;

/**
 * Scrolls the battlefield of a city, if it is wider than the screen. `begin` chooses what the player sees first. From then
 * on, the field follows his groups, until he drags it himself.
 */
export class CityWarScroll {
  /** X position of the field at which its right end is at the right edge of the screen; 0 if it cannot be scrolled. */
  minBgX = 0;
  private readonly dragging = new MapDrag(this.field, () => (this.wasDragged = true));
  /** Whether the player has dragged the field. If so, it no longer follows his groups. */
  private wasDragged = false;

  constructor(
    private readonly scene: UiOf<'CityWar/CityWarScene'>,
    private readonly field: UiOf<'CityWar/CityWarScene.com_field'>,
    private readonly groups: ReadonlyMap<string, CityWarDisUnit>,
  ) {
    field.on('down', this, this.startDragging);
  }

  private get scale(): number {
    return this.scene.scaleX;
  }

  /** Fits the battlefield to the screen. A field that is wider than the screen can be scrolled, others are centred. */
  resize(): void {
    const shownFieldWidth = Math.floor(FIELD_WIDTH * this.scale);
    const canScroll = shownFieldWidth > stage.width;
    // In the units of the field.
    const screenWidth = stage.width / this.scale;
    this.minBgX = canScroll ? Math.ceil(screenWidth - FIELD_WIDTH) : 0;
    // The field can be dragged between `minBgX` and 0.
    this.dragging.region = { x: this.minBgX, y: 0, width: -this.minBgX, height: 0 };
    if (canScroll) this.setBgX(this.field.x);
    else {
      const leftEdgeOfScene = this.scene.x / this.scale;
      this.field.setXY((screenWidth - FIELD_WIDTH) / 2 - leftEdgeOfScene, 0);
    }
  }

  /** Shows the most important part of the battlefield of a war that has just been loaded, and follows its groups. */
  begin(city: CityCellData | null): void {
    timer.loop(SCROLL_MS, this, this.tweenScrollTo);
    this.followOwnGroups();
    this.bgPointRefresh(city);
  }

  /** Lets the field follow the player's groups, even if he has dragged it before. */
  followOwnGroups(): void {
    this.wasDragged = false;
  }

  stop(): void {
    timer.clearAll(this);
    Tween.clearAll(this.field);
    this.dragging.stop();
  }

  /**
   * Chooses what the player sees first: the defenders' end of the battlefield if his legion holds the city, the front if
   * a battle is in progress, and otherwise the end at which groups stand.
   */
  private bgPointRefresh(city: CityCellData | null): void {
    const war = CityWarLogic.cityWarData!;
    const attackersEnd = 0;
    const defendersEnd = this.minBgX;
    const hasDefenders = war.guideState !== TutorialWar.WAITING && war.defLeft + war.defNpcLeft > 0;
    if (city?.isMyLegion()) this.setBgX(defendersEnd);
    else if (isAtWar(city)) {
      const [, front] = this.getGroupX();
      this.setToMid(front);
    } else this.setBgX(hasDefenders ? defendersEnd : attackersEnd);
  }

  /** Scrolls the battlefield: 0 shows its left end, `minBgX` its right end. */
  setBgX(x: number): void {
    const canScroll = this.minBgX < 0;
    if (canScroll) this.field.setXY(clamp(x, this.minBgX, 0), 0);
  }

  /** Scrolls until a point of the battlefield is in the middle of the screen. */
  setToMid(fieldX: number): void {
    this.setBgX(stage.width / this.scale / 2 - fieldX);
  }

  /** Scrolls until the battlefield around `x` and a part of the city are on the screen. */
  showWithCity(x: number): void {
    this.setToMid(this.middleWithCity(x));
  }

  /**
   * X positions of the rearmost attacker, of the point that the view shows in its middle while the battle runs, and of the
   * rearmost defender.
   */
  getGroupX(): [number, number, number] {
    const positionsOf = (side: Party) =>
      CityWarLogic.cityWarData!.groupDataArr.filter(({ party }) => party === side).map(({ atGrid, atLine }) =>
        CityWarLogic.getGridX(atGrid, atLine),
      );
    const attackers = positionsOf(Party.ATTACK);
    const defenders = positionsOf(Party.DEFENCE);
    // A side without groups counts as standing at its end of the battlefield.
    if (!attackers.length) attackers.push(0);
    if (!defenders.length) defenders.push(FIELD_WIDTH);
    const front = (Math.max(...attackers) + Math.min(...defenders)) / 2;
    return [Math.min(...attackers), this.middleWithCity(front), Math.max(...defenders)];
  }

  /**
   * X position that must be in the middle of the screen, so that the player sees both a part of the front and the city for
   * which he fights. On narrow screens the front is more important.
   */
  private middleWithCity(front: number): number {
    const halfScreen = stage.width / this.scale / 2;
    const middleShowingCity = FIELD_WIDTH - halfScreen;
    const lastMiddleShowingFront = front + halfScreen - SPACE_BEHIND_FRONT;
    return Math.max(front, Math.min(middleShowingCity, lastMiddleShowingFront));
  }

  private startDragging(info: PointerInfo): void {
    const canScroll = this.minBgX !== 0;
    if (!canScroll) return;
    Tween.clearAll(this.field);
    this.dragging.start(info);
  }

  /** Scrolls smoothly to the groups that the player should see, until he drags the view himself. */
  private tweenScrollTo(): void {
    const canScroll = this.minBgX !== 0;
    if (!canScroll || this.wasDragged || this.dragging.isMoving) return;
    const halfScreen = stage.width / this.scale / 2;
    const goal = this.positionToShow(halfScreen);
    if (goal === null) return;
    const x = clamp(halfScreen - goal, this.minBgX, 0);
    Tween.to(this.field, { x }, SCROLL_MS);
  }

  /**
   * X position of the player's groups. If he has none here, that of the nearest group, but only if the screen shows no
   * group at all. Otherwise null: the view stays where it is. `halfScreen`: half of the screen's width.
   */
  private positionToShow(halfScreen: number): number | null {
    const groups = [...this.groups.values()];
    const ownPositions = groups.filter(({ data }) => data?.self).map(({ x }) => x);
    if (ownPositions.length) return this.middleWithCity(Math.max(...ownPositions));
    const distanceFromMiddle = ({ x }: { x: number }) => Math.abs(x + this.field.x - halfScreen);
    const [nearest] = groups.sort((a, b) => distanceFromMiddle(a) - distanceFromMiddle(b));
    const areAllOutOfView = !!nearest && distanceFromMiddle(nearest) >= halfScreen;
    return areAllOutOfView ? nearest.x : null;
  }
}
