import { num } from '../../core/num';
import { withoutEmptyFields } from '../../core/withoutEmptyFields';
import { TemplateReader } from '../../core/TemplateReader';
import type { Init } from '../../proto/codec';
import type { Messages } from '../../generated/proto/messages';
import { type AreaRow, type ElementRow, elementRow } from './elementRows';
import type { Point } from '../grid';
import { MonsterData } from './MonsterData';
import { ElementType } from '../rules';
import { AREA, HunterTarget, NOTHING, hunterTargetOf, typeWithoutRole } from './elementTypes';

// An element is what is on a cell of a field map, for example a resource or a monster. This class holds what the server
// has sent about it. Each record contains only the fields that have changed, and `init` copies them.
//
// Some elements have a special role: a hunted monster, a legendary hero, a ruin. The server sends a type of its own for
// each role. `type` is only that of an ordinary monster or resource, and other fields store the role (`setType`).

export type ElementRecord = Init<Messages['ProtoQinHuangTreasure.DestinationInfo']>;

/** Value of `wildMonsterHP` if the monster and all its companions are unhurt. */
const FULL_HEALTH = '-1';
/** Lowest health of a monster that is alive, in percent. */
const LEAST_HEALTH = 0.01;

/** An element of a field map. */
export class ManResClass {
  id = 0;
  /** The `ElementType` without a special role, as `typeWithoutRole` returns it: a legendary hero has `MONSTER`. */
  type = NOTHING;
  point: Point = { x: 0, y: 0 };
  /** Variant of the map on which the element is. */
  MapType = 0;
  /** Table row of the element; for a cell of a start area, the row of the area. */
  ResTM: (Partial<ElementRow> & Partial<AreaRow>) | undefined;
  status = 0;
  power = 0;
  /** Items that players can win here, "type:id:amount,…". */
  dropItem = '';
  /** Whether a battle for the element is being shown. The result of the battle is applied afterwards. */
  IsAtk = false;

  // Resources, chests and ruins

  /** Amount of a resource that is left. */
  remainder = 0;
  /** Kind of a special element (see `SpecialMapResPos`); 0 for all others. */
  TreasureType = 0;
  /** Uids of the players who have already taken something from this ruin or chest. */
  receivePlayerUids: number[] = [];

  // Monsters

  monsterLv = 0;
  monsterName = '';
  /** Id of the hero whose figure the monster has. */
  monsterLeader = 0;
  /** Health of the monster and its companions, as the server has sent it. */
  monsterHP = '';
  monsterHPArr: MonsterData[] = [];
  /** Total health in percent. */
  monsterHPPer = 0;
  /** When a defeated monster returns. For a hunted monster: when it was tracked down. */
  wildMonsterRefreshTime = 0;
  /** Uids of the other players who have already fought the monster. */
  difPlayerUids: number[] = [];
  /** The item with which a player has summoned this monster; 0 for all others. */
  callItemId = 0;

  // Hunted monsters and legendary heroes

  monsterHunterType = HunterTarget.NONE;
  /** Whether this is a legendary hero. */
  isLimitedHero = false;
  star = 0;
  /** For hunted monsters: the player who has found it, and his legion. */
  playerUid = 0;
  factionUid = 0;
  /** For hunted monsters: position in the monster list of the player who has found it. Position 3 is the boss. */
  index = 0;
  /** How many times the finder's legion has helped him against the monster. */
  factionHelpNum = 0;
  /** For legendary heroes: the server to which the hero belongs, and the hunt (`Legends`) in which he is a target. */
  serverId = 0;
  godHeroType = 0;

  // Start areas

  /** Number of the cell within its start area, 1 to 9, in the order of `areaCells`; 5 is the middle cell. */
  showId = 0;

  /** Whether the monster is defeated and not back yet. Until then it is not drawn. */
  isAway(time: number): boolean {
    return this.wildMonsterRefreshTime > time;
  }

  /**
   * Updates the element from a record, which has only the fields that have changed. If the cell has a different element
   * now, all fields are reset first.
   */
  init(record: ElementRecord, mapType: number): void {
    const { resourceId: newId, elementType: newType, destinationCoordinateInfo: cell } = record;
    if (newId) {
      const isOtherElement = !!this.id && newId !== this.id;
      // The fields of a start area come from the tables, not from records. `TreasureType` has already been set for the
      // new element.
      if (isOtherElement && this.type !== AREA)
        Object.assign(this, new ManResClass(), { TreasureType: this.TreasureType });
      this.id = newId;
      this.ResTM = elementRow(newId, mapType);
    }
    this.point = { x: cell?.X ?? 0, y: cell?.Y ?? 0 };
    // The record is newer than the last battle for the element, so the battle is over.
    this.IsAtk = false;
    this.MapType = mapType;
    this.setFields(record);
    if (newType) this.setType(newType, record.star ?? 0);
  }

  /** Copies the fields of a record. A field that is 0 or empty in the record has not changed. */
  private setFields(record: ElementRecord): void {
    const sentFields: { [Field in keyof ManResClass]?: ManResClass[Field] | null } = {
      status: record.destinationStatus,
      dropItem: record.dropItem,
      remainder: record.remainderResource,
      serverId: record.serverId,
      monsterName: record.name,
      power: num(record.power),
      monsterLv: record.npcLv,
      monsterLeader: record.leader,
      playerUid: num(record.playerUid),
      factionUid: record.factionUid,
      callItemId: record.itemId,
      index: record.wildMonsterIndex,
      factionHelpNum: record.factionHelpNum,
    };
    Object.assign(this, withoutEmptyFields(sentFields));
    this.setHealth(record);
    if (record.receivePlayerUids?.length) this.receivePlayerUids = record.receivePlayerUids.map(num);
    if (record.difPlayerUids?.length) this.difPlayerUids = record.difPlayerUids.map(num);
    if (record.godHeroId)
      this.godHeroType = TemplateReader.getTemplateById(TemplateReader.GODHERO, record.godHeroId)?.type ?? 0;
    // A negative time means 0.
    if (record.wildMonsterRefreshTime) this.wildMonsterRefreshTime = Math.max(record.wildMonsterRefreshTime, 0);
  }

  /**
   * Updates the health of a monster. The server sends either an entry (see `MonsterData`) for the monster and each of its
   * companions, "entry;entry…", or their total health in hundredths of a percent.
   */
  private setHealth({ wildMonsterHP: entries, wildMonsterHPRate: totalHealth }: ElementRecord): void {
    if (entries) {
      const isUnhurt = entries === FULL_HEALTH;
      this.monsterHP = entries;
      this.monsterHPArr = isUnhurt ? [] : entries.split(';').map((entry) => new MonsterData(entry));
      const sum = this.monsterHPArr.reduce((total, { HPPer }) => total + HPPer, 0);
      this.monsterHPPer = isUnhurt ? 100 : sum / this.monsterHPArr.length;
    } else if (totalHealth) this.monsterHPPer = Number(totalHealth) / 100;
    // A monster that is alive must never show 0 %.
    if (this.monsterHPPer > 0) this.monsterHPPer = Math.max(this.monsterHPPer, LEAST_HEALTH);
  }

  /** Sets the type and the role of the element from an `ElementType`. `star`: rank of its role, if the role has ranks. */
  private setType(type: number, star: number): void {
    this.monsterHunterType = hunterTargetOf(type);
    this.isLimitedHero = type === ElementType.LEGENDARY_HERO;
    const hasStars = this.isLimitedHero || this.monsterHunterType !== HunterTarget.NONE;
    this.star = hasStars ? star : 0;
    if (type !== ElementType.REMOVED) {
      this.type = typeWithoutRole(type);
      return;
    }
    // The cell is empty now, unless it belongs to a start area: start areas cannot be removed.
    this.id = 0;
    if (this.type !== AREA) this.type = NOTHING;
  }
}
