import { GameEventManager } from '../../core/GameEventManager';
import { num } from '../../core/num';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';

const { ProtoQinHuangTreasure_TreasureGetEventLogReq: LOG } = Proto.API;
type Fight = Messages['ProtoQinHuangTreasure.EventLog'];

/** Pages of the controller `c_butn`: whose fights are listed. */
enum LogPage {
  ALL,
  OWN,
  LEGION,
}
/**
 * Ids of the texts for the values 1 to 3 of `eventType`: a fight on the way, at an element, from an ambush. `attack` is
 * written from the view of the attacker, `defence` from the view of the defender.
 */
const TEXTS: Record<LogPage, { attack: TextId[]; defence: TextId[] }> = {
  [LogPage.ALL]: { attack: [801001, 801002, 801003], defence: [801001, 801002, 801003] },
  [LogPage.OWN]: { attack: [801004, 801005, 801007], defence: [801011, 801006, 801008] },
  [LogPage.LEGION]: { attack: [801001, 801002, 801003], defence: [801012, 801009, 801010] },
};
/** Value of `eventType`. */
const FIGHT_AT_ELEMENT = 2;
/** Pages of the controller `status`. */
enum Outcome {
  WON,
  LOST,
}

interface Side {
  uid: number;
  name: string;
  faction: number;
  isAttacker: boolean;
}

/** The two players of a fight. */
function sidesOf(fight: Fight): [Side, Side] {
  const sideOf = (uid: number, name: string, faction: number): Side => ({
    uid,
    name,
    faction,
    isAttacker: uid === num(fight.attackPlayerUid),
  });
  return [
    sideOf(num(fight.playerUid1), fight.playerName1, fight.factionId1),
    sideOf(num(fight.playerUid2), fight.playerName2, fight.factionId2),
  ];
}

/** Whether a page tells a fight from the view of this side: of the attacker, the player, or the player's legion. */
function isSubject({ uid, faction, isAttacker }: Side, page: LogPage): boolean {
  if (page === LogPage.OWN) return uid === CharData.playerUid;
  if (page === LogPage.LEGION) return ResouMapData.IsSameLegion(faction);
  return isAttacker;
}

/** Name of the element at which a fight took place, as a list with one entry; an empty list for other fights. */
function placeOf({ eventType, elementId }: Fight): (string | undefined)[] {
  if (eventType !== FIGHT_AT_ELEMENT) return [];
  return [TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, elementId)?.name];
}

/** Text of a log entry, and whether its subject (see `isSubject`) has won the fight. */
function describeFight(fight: Fight, page: LogPage): { text: string; hasWon: boolean } {
  const [first, second] = sidesOf(fight);
  const [subject, opponent] = isSubject(first, page) ? [first, second] : [second, first];
  // The texts of the player's own fights call him "you".
  const subjectName = page === LogPage.OWN ? [] : [subject.name];
  const place = placeOf(fight);
  const text = subject.isAttacker
    ? // "{subject} attacked {opponent} at {place}"
      TemplateReader.getLanguageById2(textOf(fight, page, 'attack'), ...subjectName, opponent.name, ...place)
    : // "{subject} was attacked at {place} by {opponent}"
      TemplateReader.getLanguageById2(textOf(fight, page, 'defence'), ...subjectName, ...place, opponent.name);
  return { text, hasWon: num(fight.winPlayerUid) === subject.uid };
}

function textOf({ eventType }: Fight, page: LogPage, role: 'attack' | 'defence'): TextId {
  return TEXTS[page][role][eventType - 1] ?? 0;
}

/** Log of the fights on the treasure map. */
export class RMapMemorabilia extends QF_Window<'Resource/RMapMemorabilia'> {
  private fights: Fight[] = [];

  constructor() {
    super('Resource/RMapMemorabilia');
    this.view.getChild('list_Info').setRenderer(this, this.showFight);
    this.view.getController('c_butn').on('change', this, this.ShowInfoIdx);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.setPage('c_butn', LogPage.ALL);
    GameEventManager.onMsg(LOG, this, this.ShowInfoIdx);
    ResouMapLogic.sendEventLog();
    this.ShowInfoIdx();
    return true;
  }

  private get shownPage(): LogPage {
    return this.view.getController('c_butn').selectedIndex;
  }

  /** Lists the fights of the selected page: all, those of the player, or those of his legion. */
  private ShowInfoIdx(): void {
    const { shownPage } = this;
    this.fights = ResouMapData.EventLog.filter(
      (fight) => shownPage === LogPage.ALL || sidesOf(fight).some((side) => isSubject(side, shownPage)),
    );
    const isLoading = Requests.isOpen(LOG);
    this.view.setPage('c_none', !this.fights.length && !isLoading);
    this.view.getChild('list_Info').numItems = this.fights.length;
    this.view.getChild('list_Info').scrollToView(0);
  }

  private showFight(index: number, row: UiOf<'Resource/RMapMemorabilia.list_Info_item'>): void {
    const fight = this.fights[index];
    const { text, hasWon } = describeFight(fight, this.shownPage);
    row.setPage('row', index % 2);
    row.setPage('status', hasWon ? Outcome.WON : Outcome.LOST);
    row.getChild('text_info').text = text;
    row.getChild('text_pos').text = fight.coordinate;
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(num(fight.createTime) / 1000, TimeUtil.ymd_hms);
  }
}
