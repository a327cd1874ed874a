import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { num } from '../../core/num';
import { withoutEmptyFields } from '../../core/withoutEmptyFields';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import { copyOf } from '../../proto/codec';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { arrowsAlong, Segment } from './arrows';
import { type Point, type Rect, isInRect, cellKey } from '../grid';
import { ManResClass } from '../elements/ManResClass';
import { getMarchingDataByUid, getMarchingStationedData } from './marchIndex';
import { BOSS_KEY, FightKind, MarchKind, MarchStatus } from '../rules';
import { shownVariant } from '../shownMap';
import { Family, familyOf, MyFactionUid } from '../sides';
import { direction, pointAlong, segmentLengths, distanceTravelled } from './ways';
import { MONSTER } from '../elements/elementTypes';

export type MarchRecord = Messages['ProtoQinHuangTreasure.MarchRouteInfo'];
type WireHero = Messages['ProtoQinHuangTreasure.HeroSimpleInfo'];
type Hero = Omit<WireHero, 'uid'> & { uid: number; heroHpPer: number };

export const ARROW_WIDTH = 60;
// Index of the `MarchKind` among the comma-separated values in the key of an escort (a cart with goods).
const KIND_INDEX = 6;
const GOD_HERO_KEY = '-3';
const MS_PER_SECOND = 1000;

const MOVING = [MarchStatus.MOVES, MarchStatus.RETURNS, MarchStatus.RETREATS];
const STANDING = [MarchStatus.COLLECTS, MarchStatus.STATIONED, MarchStatus.AMBUSHES];

/** The route that is drawn for a march. */
export enum DrawnRoute {
  OWN,
  /** The march's own route. Its end moves with the march that this march follows. */
  TO_FOLLOWED_MARCH,
  /** `marchRouteInfos2`: a straight line to the escort (a cart with goods) that this march follows. */
  SECOND,
}

/** A team of heroes on a field map. Its position follows from its record and the current time. */
export class MarchingClass {
  /** Pixels from the feet of the boss to his middle, which the view follows. */
  private static readonly BossPositioningYOffset = -140;
  /** Number of soldiers drawn around the hero. */
  static readonly ARMY_NUM_MAX = 9;
  /** Positions of the soldiers around a hero who faces right. `RMap_TeamLayer` sets them. */
  static ArmyAimsPosArr: Point[] = [];

  /** Key of the march: the uids of its heroes, separated by commas. */
  heroUIdsStr = '';
  /** Variant of the map: 0 is the treasure map, 1 to 4 are maps of the king war. */
  MapType = 0;

  // Owner and heroes of the march
  playerID = 0;
  playerName = '';
  /** Id of the decorative frame around the owner's portrait; 0 for none. */
  playerAvatar = 0;
  /** Uid of the owner's legion. In wars between servers, the id of his server. */
  factionUid = 0;
  serverId = 0;
  heroSInfo: Hero[] = [];
  /** Id of the hero whom the map shows if the owner has not chosen another look (`viewHeroID`). */
  heroViewId = 0;
  /** Look that the owner has chosen, as "hero,troop". `viewHeroID` and `viewArmyID` have the two ids. */
  marchRouteView = '';
  /** Id of the hero whose look the owner has chosen; 0 for none. */
  viewHeroID = 0;
  /** Id of the troops whose look the owner has chosen; 0 for none. */
  viewArmyID = 0;

  // State of the march
  status: MarchStatus = MarchStatus.MOVES;
  /** Mean health of the team in percent. */
  HpPer = 100;
  /** Number of defeated marches. In the king war, the map marks marches that have defeated many. */
  killMarchNum = 0;
  /** Other marches cannot attack this one before this time. */
  protectiveTime = 0;
  /** The window of the march shows its heroes as hidden until this time. The server never sends one. */
  hideEndTime = 0;
  /** Corners of the area that a march in ambush watches, in map pixels. Null for other marches. */
  AmbushCoordinates: Point[] | null = null;
  /** The tens digit is what the march does at an empty cell: 1 nothing, 2 wait in ambush, 3 occupy the plot. */
  purposeOperation = 0;
  /** Uid of the player whose march this one follows; 0 for none. */
  followPlayerUid = 0;
  /** Key of the march that this one follows; empty for none. */
  followHeroUidStr = '';
  /** Whether a march of the player is in danger (see `RMapIsAtd`). */
  isBeAtk = false;

  // Last fight of the march. The results are shown one after the other.
  /** A `FightKind` for each result. */
  battleType: number[] = [];
  /** `FIGHT_WON` or 0 for each result. */
  battleResoult: number[] = [];
  /** Key of the opponent's march; `GOD_HERO_KEY` for a legendary hero. */
  attackHeroUidStr = '';
  /** Rewards ("type:id:count,…") that the march has just won. They appear above it. */
  factionKingAchieveItemStr = '';

  // Goods that the march carries
  /** Units that the march gathers per second. */
  collectionSpeed = 0;
  /** Units that the march gathers per hour. */
  collectionPspd = 0;
  /** Highest total weight that the march can carry. */
  collectionLoad = 0;
  /** Weight of a unit by item id. Items without an entry weigh 1. */
  collectionItemWeight: Record<number, number> = {};
  /** Goods gathered before the present site, as "type:id:count,…". */
  receivedResource = '';
  /** Item id of the grail if the march carries it, otherwise 0. */
  holyGrailId = 0;
  /** Like `holyGrailId`, but also set if the march has lost the grail. */
  onceHolyGrailId = 0;

  // Cart of an escort
  /** Row id of the cart in the table `EXPRESS`. For the boss of the map, his row id in `HLBOSS`. */
  escortQuality = 0;
  /** Rewards ("type:id:count,…") in addition to those of the cart's row. */
  escortRewardStr = '';
  /** Factor of all rewards for the cart. */
  escortRewardRate = 0;

  // Route: points and distances are in map pixels, times in server seconds
  /** Position of a march that does not move. */
  startPoint: Point = { x: 0, y: 0 };
  /** Position of the march during a fight. */
  BattlePoint: Point = { x: 0, y: 0 };
  /** The cell that the march goes to or is on, and the element on this cell. */
  readonly aimsData = new ManResClass();
  /** The corners of the route, with its start and end. */
  marchRouteInfos: Point[] = [];
  /** Lengths of the segments between these points. */
  marchRouteDistances: number[] = [];
  /** Distance from the start that the march had covered at the time `changeTime`. */
  marchDistance = 0;
  /** Map pixels per second. */
  speed = 0;
  /** Speed that the window of the march shows. */
  speedShow = 0;
  /** When the march began its present status, or last changed its speed. */
  changeTime = 0;
  /** When the present status ends, for example by the arrival. For the boss of the map, when he leaves. */
  estimateTime = 0;
  /** Index of the segment in which the march was last found (see `moveAlongRoute`). */
  IgnoredIdx = 0;
  /** Length of all segments before that one. */
  IgnoredDistances = 0;
  /** Present position. `getMarchingCurrPos` updates it. */
  CurrPos: Point = { x: 0, y: 0 };
  /** End of the segment on which the march is. */
  EndPos: Point = { x: 0, y: 0 };
  /** Direction in which the march looks, in degrees: 0 is right, 90 is down. */
  CurrRotation = 0;
  /** Length of the route from this march to the selected target, in map pixels. */
  moveDistance = 0;
  marchRoute = DrawnRoute.OWN;
  /** Start and end of the line that is drawn instead of the route (`DrawnRoute.SECOND`). */
  marchRouteInfos2: Point[] = [];
  /** Length of this line, as the only entry. */
  marchRouteDistances2: number[] = [];

  // State for drawing the march and its soldiers
  /** Whether the march is in view. Set by `setShowRect`. */
  IsShow = false;
  /** Whether the march has just come into view. Cleared when its soldiers have been placed (`Crowd`). */
  IsAddLayer = false;
  /** The soldiers' places in the formation, relative to the hero. */
  ArmyLocalPosArr: Point[] = [];
  /** The same places on the map, for the present position of the march. */
  ArmyGlobalPosArr: Point[] = [];
  /** The same places on the map, for the end of the segment (`EndPos`). */
  EndArmyPosArr: Point[] = [];

  // Not used: nothing depends on these fields
  playerPosLv = 0;
  attackBloodVolume = '';
  bloodVolumeData = '';
  strength = 0;
  escortKidnapNum = 0;
  collectOrHuntType = 0;
  resourceIdStr = '';
  expeditionTime = 0;
  // Arrows along the route, by segment: as texts, as texts that are counted from the start of each segment, as points.
  marchRoutePoss: string[][] = [];
  marchRouteSPoss: string[][] = [];
  marchRoutePosArr: Point[][] = [];
  // The same for `marchRouteInfos2`.
  marchRoutePoss2: string[][] = [];
  marchRouteSPoss2: string[][] = [];
  marchRoutePosArr2: Point[][] = [];
  MatchingUpPos = false;
  IsMoveType = 0;
  Horizon = 0;
  agentArmyS: unknown[] = [];

  /**
   * Updates the march from a record of the server. A record without an owner contains only changes: empty fields in
   * `lasting` keep their old values.
   */
  init(record: MarchRecord, _refresh = true, variant = 0): this {
    this.heroUIdsStr = record.heroUidStr;
    this.MapType = variant;

    // Fields that a record with changes can omit.
    const lasting = {
      playerID: num(record.playerUid),
      playerName: record.playerName,
      playerAvatar: record.playerDefId,
      playerPosLv: record.playerPosLv,
      factionUid: record.factionUid,
      serverId: record.serverId,
      heroViewId: record.heroViewId,
      marchRouteView: record.marchRouteView,
      bloodVolumeData: record.bloodVolumeData,
      strength: num(record.armyCombatEffectiveness),
      killMarchNum: record.killMarchNum,
      escortQuality: record.escortQuality,
      escortRewardStr: record.escortRewardStr,
      escortRewardRate: record.rewardRate,
      escortKidnapNum: record.kidnapEscortNum,
      holyGrailId: record.holyGrailId,
      protectiveTime: num(record.protectiveCoverTime) / MS_PER_SECOND,
      collectionLoad: record.collectionLoad,
      receivedResource: record.receivedResource,
    };
    Object.assign(this, lasting.playerID ? lasting : withoutEmptyFields(lasting), {
      heroSInfo: heroesOf(record, this.heroSInfo),
      status: record.marchingStatus,
      battleType: record.battleType,
      battleResoult: record.battleResoult,
      attackHeroUidStr: record.attackHeroUidStr,
      attackBloodVolume: record.attackBloodVolume,
      HpPer: record.bloodVolumeRate ? Number(record.bloodVolumeRate) / 100 : this.HpPer,
      hideEndTime: num(record.hideEndTime) / MS_PER_SECOND,
      AmbushCoordinates: record.ambushAreaPixelCoordinates.length
        ? record.ambushAreaPixelCoordinates.map(pointOf)
        : null,
      collectionSpeed: record.collectionSpeed,
      collectionPspd: record.collectionPspd,
      collectionItemWeight: record.collectionItemWeight,
      collectOrHuntType: record.collectOrHuntType,
      resourceIdStr: record.resourceIdStr,
      factionKingAchieveItemStr: record.factionKingAchieveItemStr,
      onceHolyGrailId: record.holyGrailId || this.onceHolyGrailId,
      followPlayerUid: num(record.followPlayerUid),
      followHeroUidStr: record.followHeroUidStr,
      purposeOperation: record.status,
      startPoint: record.startCoordinateInfo ? pointOf(record.startCoordinateInfo) : this.startPoint,
      BattlePoint: pointOf(record.battleCoordinateInfo),
    });

    // `marchRouteView` is "hero,troop": figures that are shown instead of the march's own; -1 for none.
    const [hero = 0, troop = 0] = this.marchRouteView.split(',').map(Number);
    this.viewHeroID = hero > 0 ? hero : 0;
    this.viewArmyID = troop > 0 ? troop : 0;
    if (record.destinationInfo) Object.assign(this.aimsData, new ManResClass()).init(record.destinationInfo, variant);
    this.setRoute(record);
    return this;
  }

  /** Reads the route from a record and moves the march to its current position. Times become seconds. */
  private setRoute(record: MarchRecord): void {
    this.marchRouteInfos = record.marchRouteCoordinateInfos.map(pointOf);
    this.forgetPreviousRoute();
    Object.assign(this, {
      marchRouteDistances: segmentLengths(this.marchRouteInfos),
      marchDistance: record.marchDistance,
      speed: record.marchingSpeed,
      speedShow: record.marchingViewSpeed,
      changeTime: num(record.lastOperTime) / MS_PER_SECOND,
      estimateTime: num(record.estimateTime) / MS_PER_SECOND,
      expeditionTime: num(record.expeditionTime) / MS_PER_SECOND,
    });
    this.getMarchingCurrPos(CharData.time);
  }

  /** Removes the arrows along the previous route, and lets `moveAlongRoute` begin its search at the start of the new one. */
  private forgetPreviousRoute(): void {
    this.marchRoutePoss = [];
    this.marchRouteSPoss = [];
    this.marchRoutePosArr = [];
    this.IgnoredIdx = this.IgnoredDistances = 0;
  }

  get marchingType(): MarchKind {
    if (this.heroUIdsStr === BOSS_KEY) return MarchKind.BOSS;
    return this.heroUIdsStr.split(',')[KIND_INDEX] === String(MarchKind.ESCORT) ? MarchKind.ESCORT : MarchKind.TEAM;
  }

  /**
   * Uid of the player's troop group that forms this march; 0 for marches of other players and teams of the king war.
   */
  get groupUid(): number {
    if (!this.IsMy()) return 0;
    return PlayerGroupsData.inst.getGroupsArray().find((group) => group.RMapHeroUIDS === this.heroUIdsStr)?.nUID ?? 0;
  }

  /**
   * The item that the march is gathering, and the amount gathered so far. `receivedResource` does not include this
   * amount.
   */
  get gathers(): { item: number; amount: number } | null {
    if (this.status !== MarchStatus.COLLECTS) return null;
    const item = Number(this.aimsData.ResTM?.data?.split(':')[1]);
    return { item, amount: Math.floor((CharData.time - this.changeTime) * this.collectionSpeed) };
  }

  get ArmyShowNum(): number {
    return CharData.RMapEasyModel || this.heroUIdsStr === BOSS_KEY ? 0 : MarchingClass.ARMY_NUM_MAX;
  }

  /**
   * Sets `CurrPos` to the position of the march at `time`. On a route, also sets `EndPos` to the end of the current
   * segment. `fromStart`: searches the whole route, and does not change where the next search begins.
   */
  getMarchingCurrPos(time: number, fromStart = false): void {
    const isFighting = this.status === MarchStatus.FIGHTS;
    if (!this.isOnRoute()) this.CurrPos = isFighting ? this.BattlePoint : this.startPoint;
    else if (!this.marchRouteInfos.length) this.CurrPos = this.startPoint;
    else this.moveAlongRoute(time, fromStart);
  }

  /**
   * `pointAlong` begins its search in the segment `IgnoredIdx`, and stores there the segment that it has found. So the
   * next search for this march continues from there.
   */
  private moveAlongRoute(time: number, fromStart: boolean): void {
    const route = this.marchRouteInfos;
    const cursor = fromStart ? { IgnoredIdx: 0, IgnoredDistances: 0 } : this;
    this.CurrPos = pointAlong(route, distanceTravelled(this, time), this.marchRouteDistances, cursor);
    const endOfSegment = route[cursor.IgnoredIdx + 1];
    this.EndPos = endOfSegment ?? route[route.length - 1];
  }

  /** Whether the position of the march follows from its route. */
  private isOnRoute(): boolean {
    // Carts do not stop for a fight.
    const isCart = this.marchingType === MarchKind.ESCORT;
    // The server sends the position of the march that carries the grail as a route of one point.
    const carriesGrail = this.holyGrailId > 0;
    return this.getMarchIsOperational() || isCart || carriesGrail;
  }

  /** The point at the centre of the view when the view follows the march. */
  get OffsetPoint(): Point {
    const { x, y } = this.CurrPos;
    return { x, y: y + (this.marchingType === MarchKind.BOSS ? MarchingClass.BossPositioningYOffset : 0) };
  }

  /** Updates whether the march is in view. Defeated marches of the king war are not shown. */
  setShowRect(rect: Rect, time: number): void {
    const wasShown = this.IsShow;
    this.getMarchingCurrPos(time);
    const isKingWar = shownVariant() > 0;
    const isDefeated = this.HpPer <= 0;
    this.IsShow = isInRect(this.CurrPos, rect) && !(isKingWar && isDefeated);
    // The soldiers of a march that has just come into view appear in formation (`Crowd`).
    if (this.IsShow && !wasShown) this.IsAddLayer = true;
  }

  /**
   * Calculates the arrows along the route, as points and as texts "x|y|angle". A second list of texts has arrows whose
   * distances are counted from the start of each segment. `round`: whether texts contain whole pixels.
   */
  marchRoutePosUp(round = true): void {
    const { marchRouteInfos: route, marchRouteDistances: segmentLengths } = this;
    const arrows = arrowsAlong(route, segmentLengths, ARROW_WIDTH, round);
    this.marchRoutePosArr = arrows.points;
    this.marchRoutePoss = arrows.texts;
    this.marchRouteSPoss = arrows.textsFromStart;
  }

  /**
   * Calculates the arrows along the straight line to the escort that this march follows, as points and as texts
   * "x|y|angle": only the arrows in view, from number `first` to `last`. `round`: whether texts contain whole pixels.
   */
  marchRoutePosUp2(first: number, last: number, round = true): void {
    const [start, end] = this.marchRouteInfos2;
    const line = new Segment(start, end, this.marchRouteDistances2[0], round);
    // The index of an arrow is its number, so the entries before `first` stay empty.
    const points: Point[] = [];
    for (let arrow = first; arrow <= last; arrow++) points[arrow] = line.pointAt(arrow * ARROW_WIDTH);
    // The lists have an entry for each segment of a route, and the line is one segment.
    this.marchRoutePosArr2 = [points];
    this.marchRoutePoss2 = [points.map((point) => line.textOf(point))];
    this.marchRouteSPoss2 = [line.arrowsFromStart(ARROW_WIDTH)];
  }

  /** Turns the hero and the formation of his soldiers towards a point. */
  turnTo(point: Point): void {
    const isAtPoint = point.x === this.CurrPos.x && point.y === this.CurrPos.y;
    if (isAtPoint) return;
    const angle = direction(this.CurrPos, point);
    const hasFormation = this.ArmyLocalPosArr.length > 0;
    if (angle === this.CurrRotation && hasFormation) return;
    this.CurrRotation = angle;
    this.ArmyPosSpin();
  }

  /**
   * Turns the soldiers' positions around the hero to the direction of the march. Soldiers of a stationary march are all
   * at the hero's position.
   */
  ArmyPosSpin(): void {
    const angle = (this.CurrRotation * Math.PI) / 180;
    const sin = Math.sin(angle);
    const cos = Math.cos(angle);
    const isStationary = STANDING.includes(this.status);
    this.ArmyLocalPosArr = Array.from({ length: MarchingClass.ARMY_NUM_MAX }, (_, i) => {
      const place = MarchingClass.ArmyAimsPosArr[i];
      if (isStationary || !place) return { x: 0, y: 0 };
      return { x: place.x * cos - place.y * sin, y: place.x * sin + place.y * cos };
    });
  }

  getArmyPosArr(): Point[] {
    return (this.ArmyGlobalPosArr = positionsAround(this.CurrPos, this.ArmyLocalPosArr, this.ArmyGlobalPosArr));
  }

  getArmyEndPosArr(): Point[] {
    return (this.EndArmyPosArr = positionsAround(this.EndPos, this.ArmyLocalPosArr, this.EndArmyPosArr));
  }

  /** Ids of the effects that its hero has while he moves: sparks above him, and a trail behind him. Most have none. */
  get tailingArr(): number[] {
    return ComFunConfig.getTailingByHeroId(this.viewHeroID || this.heroViewId).map(Number);
  }

  /** Whether the march is moving. */
  getMarchIsOperational(): boolean {
    return MOVING.includes(this.status);
  }

  getMarchIsStationed(): boolean {
    return STANDING.includes(this.status);
  }

  /** Whether the march fights. With `strict`, the status `ATTACKS` does not count. */
  getMarchIsAtk(strict = false): boolean {
    return (
      this.status === MarchStatus.FIGHTS ||
      this.status === MarchStatus.ATTACK ||
      (!strict && this.status === MarchStatus.ATTACKS)
    );
  }

  getMarchIsDrag(): boolean {
    return [MarchStatus.AMBUSHES, MarchStatus.FIGHTS, MarchStatus.ENDED].includes(this.status);
  }

  /** Whether the march lies in ambush or attacks another march from there. An attack on the boss reveals it. */
  isHiddenState(): boolean {
    if (this.status === MarchStatus.AMBUSHES) return true;
    const attacksFromAmbush = this.status === MarchStatus.FIGHTS && this.battleType[0] === FightKind.FROM_AMBUSH;
    if (!attacksFromAmbush) return false;
    const opponent = getMarchingDataByUid(this.attackHeroUidStr, this.MapType);
    return !!opponent && opponent.marchingType !== MarchKind.BOSS;
  }

  /**
   * Whether the march is in an ambush that this player cannot see. On the treasure map, a player sees the ambushes of his
   * legion, in the king war those of his whole side.
   */
  isUnseen(): boolean {
    if (!this.isHiddenState()) return false;
    const isKingWar = !!this.MapType;
    const canSeeAmbush = isKingWar ? this.IsSameLegionOrMy() : this.IsSameLegionOrMy2();
    return !canSeeAmbush;
  }

  IsProtectiveTime(): boolean {
    return this.protectiveTime > CharData.time;
  }

  isAtkGodHero(): boolean {
    return this.attackHeroUidStr === GOD_HERO_KEY;
  }

  /** What the march is about to fight: 1 a monster, 2 another march, 0 nothing. */
  getAimsAtkType(): number {
    if (this.aimsData.type === MONSTER) return 1;
    const { x, y } = this.aimsData.point;
    const isTaken = getMarchingStationedData(this.MapType).has(cellKey(x, y));
    return this.status === MarchStatus.MOVES && isTaken ? 2 : 0;
  }

  IsMy(): boolean {
    return this.playerID === CharData.playerUid;
  }

  /**
   * Whether the march belongs to the player's side: on the treasure map all players of his server, in the king war his
   * legion or server.
   */
  IsSameLegion(): boolean {
    const isOnTreasureMap = familyOf(this.MapType) === Family.TREASURE;
    if (isOnTreasureMap) return this.serverId === CrossServerLogic.inst.getOwnServiceID();
    return this.factionUid > 0 && this.factionUid === MyFactionUid(this.MapType);
  }

  IsSameLegionOrMy(): boolean {
    return this.IsMy() || this.IsSameLegion();
  }

  /**
   * Like `IsSameLegionOrMy`, but always compares legions. On the treasure map, `IsSameLegion` compares servers, but
   * only members of a legion see each other's ambushes.
   */
  IsSameLegionOrMy2(): boolean {
    return this.IsMy() || (this.factionUid > 0 && this.factionUid === LegionData.inst.legionID);
  }

  /** Splits "a,b;c,d" into rows and columns. */
  StrToArray(text: string): string[][] {
    return text ? text.split(';').map((row) => row.split(',')) : [];
  }
}

function pointOf(point: { X: number; Y: number } | undefined): Point {
  return { x: point?.X ?? 0, y: point?.Y ?? 0 };
}

/**
 * Adds `middle` to each offset. Reuses the points in `places`, because this runs every frame for every march in view.
 */
function positionsAround(middle: Point, offsets: readonly Point[], places: Point[]): Point[] {
  places.length = offsets.length;
  for (let i = 0; i < offsets.length; i++) {
    const place = (places[i] ??= { x: 0, y: 0 });
    place.x = middle.x + offsets[i].x;
    place.y = middle.y + offsets[i].y;
  }
  return places;
}

/** Reads "uid,health;uid,health;…": the health of each hero, in hundredths of a percent. */
function healthByHero(text: string): Map<number, number> {
  return new Map(text.split(';').map((entry) => entry.split(',').map(Number) as [uid: number, health: number]));
}

/**
 * Heroes of a march with their health in percent. A record without heroes only updates the health of the `previous`
 * heroes.
 */
function heroesOf({ heroSimpleInfoMap, bloodVolumeData }: MarchRecord, previous: Hero[]): Hero[] {
  const sentHealth = healthByHero(bloodVolumeData);
  /** A hero whose health was not sent keeps his previous health. */
  const percentOf = (uid: number, previousPercent: number) => {
    const hundredthsOfPercent = sentHealth.get(uid);
    return hundredthsOfPercent === undefined ? previousPercent : hundredthsOfPercent / 100;
  };
  const sentHeroes = Object.values(heroSimpleInfoMap);
  if (!sentHeroes.length) return previous.map((hero) => ({ ...hero, heroHpPer: percentOf(hero.uid, hero.heroHpPer) }));
  return sentHeroes.map((hero) => {
    const uid = num(hero.uid);
    return { ...copyOf(hero), uid, heroHpPer: percentOf(uid, 100) };
  });
}
