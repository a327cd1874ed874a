import { Tween } from '../engine/Tween';
import { timer } from '../engine/Timers';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { cellCentre, TILE_HEIGHT } from './grid';
import { ResouMapData } from './ResouMapData';

const NO_MARCH_MS = 2000;
const ABOVE_MONSTER = 160;
const ABOVE_HERO = 180;
const ABOVE_CELL = 40;

function createMark(name: string): UiObject {
  const view = UiPackage.create('Resource', name)!;
  view.setPivot(0.5, 0.5, true);
  view.touchable = view.visible = false;
  return view;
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
    const box = ResouMapData.TiledResInt?.MapType ? null : ResouMapData.isOccupiedBoxByXY(x, y);
    const place = cellCentre(box?.point.x ?? x, box?.point.y ?? y);
    this.m_SeleteIlluminate.visible = !isMonster;
    this.m_SeleteIlluminate.setScale(box ? 2 : 1, box ? 2 : 1);
    this.m_SeleteIlluminate.setXY(place.x, place.y - (box ? TILE_HEIGHT / 2 : 0));
    this.m_SeleteIlluminate1.visible = withArrow;
    const isHero = ResouMapData.getMapResDataToXY(x, y)?.isLimitedHero;
    this.m_SeleteIlluminate1.setXY(place.x, place.y - (isMonster ? (isHero ? ABOVE_HERO : ABOVE_MONSTER) : ABOVE_CELL));
  }

  end(): void {
    timer.clearAll(this);
    for (const view of [this.m_SeleteIlluminate, this.m_SeleteIlluminate1, this.m_NoMoveCom]) Tween.clearAll(view);
  }
}
