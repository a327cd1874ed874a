import { Tween } from '../engine/Tween';
import { timer } from '../engine/Timers';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { cellCentre, type Point, TILE_HEIGHT } from './grid';
import { ResouMapData } from './ResouMapData';

const NO_MARCH_MS = 2000;
/** Map pixels between the centre of the selected cell and the arrow above it. */
enum ArrowHeight {
  CELL = 40,
  MONSTER = 160,
  /** Height above a legendary hero. */
  HERO = 180,
}

function createMark(name: string): UiObject {
  const view = UiPackage.create('Resource', name)!;
  view.setPivot(0.5, 0.5, true);
  view.touchable = view.visible = false;
  return view;
}

function heightAboveMonster(x: number, y: number): ArrowHeight {
  const isLegendaryHero = ResouMapData.getMapResDataToXY(x, y)?.isLimitedHero;
  return isLegendaryHero ? ArrowHeight.HERO : ArrowHeight.MONSTER;
}

/** The ruin that covers a cell. Only the treasure map has ruins. */
function ruinAt(x: number, y: number) {
  const isTreasureMap = !ResouMapData.TiledResInt?.MapType;
  return isTreasureMap ? ResouMapData.isOccupiedBoxByXY(x, y) : null;
}

/** Marks the selected cell, draws an arrow above it, and shows a sign on cells that cannot be entered. */
export class MapMarks {
  readonly m_SeleteIlluminate = createMark('cell');
  readonly m_SeleteIlluminate1 = createMark('here');
  readonly m_NoMoveCom = createMark('no_march');

  showNoMarch(x: number, y: number): void {
    const place = cellCentre(x, y);
    this.m_NoMoveCom.setXY(place.x, place.y);
    this.m_NoMoveCom.visible = true;
    timer.once(NO_MARCH_MS, this, this.RemoveNoMove);
  }

  RemoveNoMove(): void {
    this.m_NoMoveCom.visible = false;
  }

  hide(): void {
    this.m_SeleteIlluminate.visible = this.m_SeleteIlluminate1.visible = false;
  }

  /**
   * Marks the selected cell. The cell of a monster is not marked, because the monster itself is highlighted.
   * `withArrow`: also shows an arrow above the cell.
   */
  select(x: number, y: number, isMonster: boolean, withArrow: boolean): void {
    const ruin = ruinAt(x, y);
    // A ruin covers several cells. All of them have the same mark.
    const centre = ruin ? cellCentre(ruin.point.x, ruin.point.y) : cellCentre(x, y);
    this.m_SeleteIlluminate.visible = !isMonster;
    this.placeLight(centre, !!ruin);
    const { m_SeleteIlluminate1: arrow } = this;
    arrow.visible = withArrow;
    arrow.setXY(centre.x, centre.y - (isMonster ? heightAboveMonster(x, y) : ArrowHeight.CELL));
  }

  /**
   * Moves the light to a cell. A ruin covers its own cell and the three cells above it, so its light is twice as large
   * and half a tile higher.
   */
  private placeLight({ x, y }: Point, isRuin: boolean): void {
    const { m_SeleteIlluminate: light } = this;
    const scale = isRuin ? 2 : 1;
    light.setScale(scale, scale);
    light.setXY(x, y - (isRuin ? TILE_HEIGHT / 2 : 0));
  }

  end(): void {
    timer.clearAll(this);
    for (const view of [this.m_SeleteIlluminate, this.m_SeleteIlluminate1, this.m_NoMoveCom]) Tween.clearAll(view);
  }
}
