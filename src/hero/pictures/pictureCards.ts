import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { HeroLogic } from '../heroes/HeroLogic';
import { PictureBookLogic } from './PictureBookLogic';
import { canRaise, PictureKind } from './pictureRules';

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
  const rows = kind === PictureKind.HERO ? visibleHeroes() : visibleTroops();
  const qualityOf = (row: PictureRow) => Number(row.quality) || 0;
  const positionOf = ({ id }: PictureRow) => (id === LAST_CARD_ID ? Infinity : id);
  return [...rows].sort(
    (a, b) => b.potential - a.potential || qualityOf(b) - qualityOf(a) || (positionOf(a) > positionOf(b) ? 1 : -1),
  );
}

const visibleHeroes = (): PictureRow[] =>
  TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
    ({ id, isShow }) => isShow && HeroLogic.getIsShowHero(id),
  );

const visibleTroops = (): PictureRow[] =>
  TemplateReader.getTemplateArray(TemplateReader.ARMY).filter(({ id }) => CampData.inst.getIsShowCamp(id));

/** Level of a picture, counted from 0. Undefined if the player has not created the picture yet. */
export const levelOf = (kind: PictureKind, id: number): number | undefined =>
  (kind === PictureKind.HERO ? PictureBookLogic.HeroActive : PictureBookLogic.ArmyActive)[id];

/** The player's hero or troop type; null if he does not own it. */
export function unitOf(kind: PictureKind, id: number): { uid: number; star: number } | null {
  const unit = kind === PictureKind.HERO ? HeroData.getHeroById(id) : CampData.inst.getCamp(id);
  // `getCamp` also returns troop types that the player does not own. Those have no uid.
  return unit?.uid ? unit : null;
}

/** What a tap on the picture card can do now. */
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
export const canImprove = (kind: PictureKind, id: number): boolean =>
  stateOf(kind, id) !== CardState.NO_ACTION ||
  (SysGameConfig.GUIDE_ONGOING && kind === PictureKind.HERO && !!unitOf(kind, id));
