import { num } from '../../core/num';
import type { ElementRow } from '../elementRows';
import { elementRow } from '../elementRows';
import { cellCentre, type Point } from '../grid';
import type { MarchingClass } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import type { RMapFieldInfoData } from './RMapFieldInfoData';

/** All that the window shows of a cell, whichever answer it came with. */
export interface Details {
  pos: Point;
  /** The middle of the cell in map pixels. */
  pisPos: Point;
  resourceId: number;
  dropItem: string;
  remainderResource: number;
  elementType: number;
  health: number;
  name: string;
  leader: number;
  npcLv: number;
  power: number;
  star: number;
  gainDirection: number;
  gainNum: number;
  gainProp: string;
  receivePlayerUids: number[];
  /** Of a hunted monster: its slot, who has found it, and what his legion and others did. */
  index: number;
  playerUid: number;
  playerName: string;
  factionUid: number;
  factionHelpNum: number;
  totalHelpNum: number;
  difPlayerUids: number[];
}

/** What a body of the window is shown with. */
export interface PartData {
  hlTMData: ElementRow | undefined;
  detailsData: Details;
  collectingMarch: MarchingClass | null;
}

export function readDetails({ resp }: RMapFieldInfoData, variant: number): Details {
  const info = { ...resp.resourceInfo } as Record<string, never>;
  const cell = (info.destinationCoordinateInfo ?? { X: 0, Y: 0 }) as { X: number; Y: number };
  const pos = { x: cell.X, y: cell.Y };
  const element = ResouMapData.getMapResDataToXY(pos.x, pos.y);
  return {
    pos,
    pisPos: cellCentre(pos.x, pos.y),
    resourceId: info.resourceId ?? 0,
    dropItem: info.dropItem ?? '',
    remainderResource: info.remainderResource ?? 0,
    elementType: info.elementType ?? 0,
    health: Number(info.wildMonsterHPRate ?? 0) / 100,
    name: info.name ?? elementRow(info.resourceId ?? 0, variant)?.name ?? '',
    leader: info.leader ?? 0,
    npcLv: info.npcLv ?? 0,
    power: num(info.power),
    star: info.star ?? 0,
    gainDirection: info.gainDirection ?? 0,
    gainNum: info.gainNum ?? 0,
    gainProp: info.gainProp ?? '',
    receivePlayerUids: element?.receivePlayerUids ?? ((info.receivePlayerUids ?? []) as bigint[]).map(num),
    index: info.wildMonsterIndex ?? 0,
    playerUid: num(info.playerUid),
    playerName: info.playerName ?? '',
    factionUid: info.factionUid ?? 0,
    factionHelpNum: info.factionHelpNum ?? 0,
    totalHelpNum: info.totalHelpNum ?? 0,
    difPlayerUids: element?.difPlayerUids ?? [],
  };
}
