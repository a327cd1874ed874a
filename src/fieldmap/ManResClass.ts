import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { Init } from '../proto/codec';
import type { Messages } from '../generated/proto/messages';
import { type AreaRow, type ElementRow, elementRow } from './elementRows';
import type { Point } from './grid';
import { MonsterData } from './MonsterData';

export type ElementRecord = Init<Messages['ProtoQinHuangTreasure.DestinationInfo']>;

export const NOTHING = 0;
export const RESOURCE = 1;
export const MONSTER = 2;
export const AREA = 3;

/** Values of `elementType` in messages that differ from the types above. */
const REMOVED = -1;
const HUNTED = 4;
const HUNTED_BOSS = 5;
const LIMITED_HERO = 9;
const BOX = 10;

const FULL_HEALTH = '-1';
const LEAST_HEALTH = 0.01;

/** An element: what is on a cell of a field map. */
export class ManResClass {
  id = 0;
  point: Point = { x: 0, y: 0 };
  status = 0;
  monsterHP = '';
  monsterHPArr: MonsterData[] = [];
  monsterHPPer = 0;
  monsterLv = 0;
  monsterName = '';
  monsterLeader = 0;
  type = NOTHING;
  power = 0;
  remainder = 0;
  TreasureType = 0;
  serverId = 0;
  godHeroType = 0;
  dropItem = '';
  receivePlayerUids: number[] = [];
  monsterHunterType = 0;
  isLimitedHero = false;
  wildMonsterRefreshTime = 0;
  star = 0;
  playerUid = 0;
  factionUid = 0;
  difPlayerUids: number[] = [];
  factionHelpNum = 0;
  callItemId = 0;
  /** Slot of a monster of the monster hunt. */
  index = 0;
  /** Number of the cell within its start area, 1 to 9. */
  showId = 0;
  /** A battle for the element is being shown, and its result is not applied yet. */
  IsAtk = false;
  MapType = 0;
  /** Table row of the element; for a cell of a start area, the row of the area. */
  ResTM: (Partial<ElementRow> & Partial<AreaRow>) | undefined;

  /**
   * Updates the element. A record has only the fields that have changed. If the cell has a different element now, all
   * fields are reset first.
   */
  init(record: ElementRecord, variant: number): void {
    const place = record.destinationCoordinateInfo;
    if (record.resourceId && this.id && record.resourceId !== this.id && this.type !== AREA)
      Object.assign(this, new ManResClass(), { TreasureType: this.TreasureType });
    this.point = { x: place?.X ?? 0, y: place?.Y ?? 0 };
    this.IsAtk = false;
    this.MapType = variant;
    if (record.resourceId) {
      this.id = record.resourceId;
      this.ResTM = elementRow(this.id, variant);
    }
    this.status = record.destinationStatus || this.status;
    this.dropItem = record.dropItem || this.dropItem;
    this.remainder = record.remainderResource || this.remainder;
    this.serverId = record.serverId || this.serverId;
    if (record.godHeroId)
      this.godHeroType = TemplateReader.getTemplateById(TemplateReader.GODHERO, record.godHeroId)?.type ?? 0;
    this.setHealth(record);
    this.monsterName = record.name || this.monsterName;
    if (record.receivePlayerUids?.length) this.receivePlayerUids = record.receivePlayerUids.map(num);
    this.power = num(record.power) || this.power;
    this.monsterLv = record.npcLv || this.monsterLv;
    this.monsterLeader = record.leader || this.monsterLeader;
    this.playerUid = num(record.playerUid) || this.playerUid;
    this.factionUid = record.factionUid || this.factionUid;
    this.callItemId = record.itemId || this.callItemId;
    this.index = record.wildMonsterIndex || this.index;
    if (record.difPlayerUids?.length) this.difPlayerUids = record.difPlayerUids.map(num);
    this.factionHelpNum = record.factionHelpNum || this.factionHelpNum;
    if (record.wildMonsterRefreshTime) this.wildMonsterRefreshTime = Math.max(record.wildMonsterRefreshTime, 0);
    if (record.elementType) this.setType(record.elementType, record.star ?? 0);
  }

  /** Whether the monster is defeated and not back yet. Until then it is not drawn. */
  isAway(time: number): boolean {
    return this.wildMonsterRefreshTime > time;
  }

  private setHealth({ wildMonsterHP, wildMonsterHPRate }: ElementRecord): void {
    if (wildMonsterHP) {
      this.monsterHP = wildMonsterHP;
      this.monsterHPArr =
        wildMonsterHP === FULL_HEALTH ? [] : wildMonsterHP.split(';').map((entry) => new MonsterData(entry));
      const sum = this.monsterHPArr.reduce((total, { HPPer }) => total + HPPer, 0);
      this.monsterHPPer = this.monsterHPArr.length ? sum / this.monsterHPArr.length : 100;
    } else if (wildMonsterHPRate) {
      this.monsterHPPer = Number(wildMonsterHPRate) / 100;
    }
    if (this.monsterHPPer > 0) this.monsterHPPer = Math.max(this.monsterHPPer, LEAST_HEALTH);
  }

  private setType(type: number, star: number): void {
    this.isLimitedHero = false;
    this.monsterHunterType = 0;
    this.star = 0;
    if (type === REMOVED) {
      this.id = 0;
      if (this.type !== AREA) this.type = NOTHING;
    } else if (type === HUNTED || type === HUNTED_BOSS) {
      this.type = MONSTER;
      this.monsterHunterType = type === HUNTED ? 1 : 2;
      this.star = star;
    } else if (type === LIMITED_HERO) {
      this.type = MONSTER;
      this.isLimitedHero = true;
      this.star = star;
    } else {
      this.type = type === BOX ? RESOURCE : type;
    }
  }
}

/** Kind of an element, which decides how it is drawn and requested: 1 a resource, 2 a monster, 3 a start area. */
export function ResTypeJudgment(type: number): number {
  if ([1, 6, 7, 8, 10, 101].includes(type)) return RESOURCE;
  if ([2, 4, 5, 9].includes(type)) return MONSTER;
  return type === AREA ? AREA : NOTHING;
}
