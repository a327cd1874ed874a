import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { HeroLogic } from '../heroes/HeroLogic';
import { PictureBookLogic } from './PictureBookLogic';
import { canRaise } from './pictureRules';

/** 1 for heroes, 2 for troop types. */
export type PictureKind = 1 | 2;
export type PictureRow = RowOf<typeof TemplateReader.HERO> | RowOf<typeof TemplateReader.ARMY>;

export enum CardState {
  NO_ACTION,
  /** The player owns the unit but has no picture of it. */
  CAN_CREATE,
  CAN_UPGRADE,
}

/** Template id of the picture card that is sorted behind all others of its quality. */
const LAST_CARD_ID = 103;

/** All picture cards of heroes or of troop types, the highest quality first. */
export function cardsOf(kind: PictureKind): PictureRow[] {
  const rows: PictureRow[] =
    kind === 1
      ? TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
          ({ id, isShow }) => isShow && HeroLogic.getIsShowHero(id),
        )
      : TemplateReader.getTemplateArray(TemplateReader.ARMY).filter(({ id }) => CampData.inst.getIsShowCamp(id));
  const quality = (row: PictureRow) => Number(row.quality) || 0;
  const place = ({ id }: PictureRow) => (id === LAST_CARD_ID ? Infinity : id);
  return [...rows].sort(
    (a, b) => b.potential - a.potential || quality(b) - quality(a) || (place(a) > place(b) ? 1 : -1),
  );
}

export const levelOf = (kind: PictureKind, id: number): number | undefined =>
  (kind === 1 ? PictureBookLogic.HeroActive : PictureBookLogic.ArmyActive)[id];

/** The player's hero or troop type; null if he does not own it. */
export function unitOf(kind: PictureKind, id: number): { uid: number; star: number } | null {
  const unit = kind === 1 ? HeroData.getHeroById(id) : CampData.inst.getCamp(id);
  return unit?.uid ? unit : null;
}

export function stateOf(kind: PictureKind, id: number): CardState {
  const unit = unitOf(kind, id);
  const level = levelOf(kind, id);
  if (!unit || !canRaise(level, unit.star)) return CardState.NO_ACTION;
  return level === undefined ? CardState.CAN_CREATE : CardState.CAN_UPGRADE;
}

/**
 * Whether a tap on the card can create or upgrade the picture. During the tutorial, this is true for every hero that
 * the player owns.
 */
export const hasAction = (kind: PictureKind, id: number): boolean =>
  stateOf(kind, id) !== CardState.NO_ACTION || (SysGameConfig.GUIDE_ONGOING && kind === 1 && !!unitOf(kind, id));
