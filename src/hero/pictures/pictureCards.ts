import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { HeroLogic } from '../heroes/HeroLogic';
import { PictureBookLogic } from './PictureBookLogic';
import { canRaise } from './pictureRules';

/** Heroes 1, troop types 2. */
export type PictureKind = 1 | 2;
export type PictureRow = RowOf<typeof TemplateReader.HERO> | RowOf<typeof TemplateReader.ARMY>;

export enum CardState {
  RESTS,
  /** Owned, without a picture. */
  NEW,
  GROWS,
}

/** It comes last wherever it stands. */
const LAST = 103;

/** All cards of a page, the best first. */
export function cardsOf(kind: PictureKind): PictureRow[] {
  const rows: PictureRow[] =
    kind === 1
      ? TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
          ({ id, isShow }) => isShow && HeroLogic.getIsShowHero(id),
        )
      : TemplateReader.getTemplateArray(TemplateReader.ARMY).filter(({ id }) => CampData.inst.getIsShowCamp(id));
  const quality = (row: PictureRow) => Number(row.quality) || 0;
  const place = ({ id }: PictureRow) => (id === LAST ? Infinity : id);
  return [...rows].sort(
    (a, b) => b.potential - a.potential || quality(b) - quality(a) || (place(a) > place(b) ? 1 : -1),
  );
}

export const levelOf = (kind: PictureKind, id: number): number | undefined =>
  (kind === 1 ? PictureBookLogic.HeroActive : PictureBookLogic.ArmyActive)[id];

/** The hero or troop type of the player; none while he does not own it. */
export function unitOf(kind: PictureKind, id: number): { uid: number; star: number } | null {
  const unit = kind === 1 ? HeroData.getHeroById(id) : CampData.inst.getCamp(id);
  return unit?.uid ? unit : null;
}

export function stateOf(kind: PictureKind, id: number): CardState {
  const unit = unitOf(kind, id);
  const level = levelOf(kind, id);
  if (!unit || !canRaise(level, unit.star)) return CardState.RESTS;
  return level === undefined ? CardState.NEW : CardState.GROWS;
}

/** What a tap helps. The tutorial shows the page with any hero of the player. */
export const waits = (kind: PictureKind, id: number): boolean =>
  stateOf(kind, id) !== CardState.RESTS || (SysGameConfig.GUIDE_ONGOING && kind === 1 && !!unitOf(kind, id));
