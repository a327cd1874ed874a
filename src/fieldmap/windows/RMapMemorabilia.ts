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
const FIGHT_AT_ELEMENT = 2;

const sides = (fight: Fight) => [
  { uid: num(fight.playerUid1), name: fight.playerName1, faction: fight.factionId1 },
  { uid: num(fight.playerUid2), name: fight.playerName2, faction: fight.factionId2 },
];

/**
 * Text of a log entry, and whether its subject has won. The subject is the attacker, the player or his legion,
 * depending on the page.
 */
function describeFight(fight: Fight, page: LogPage): { text: string; won: boolean } {
  const [first, second] = sides(fight);
  const isAttacker = ({ uid }: typeof first) => uid === num(fight.attackPlayerUid);
  const isSubject = {
    [LogPage.ALL]: isAttacker,
    [LogPage.OWN]: ({ uid }: typeof first) => uid === CharData.playerUid,
    [LogPage.LEGION]: ({ faction }: typeof first) => ResouMapData.IsSameLegion(faction),
  }[page];
  const [subject, opponent] = isSubject(first) ? [first, second] : [second, first];
  const attacked = isAttacker(subject);
  const texts = TEXTS[page][attacked ? 'attack' : 'defence'];
  const site =
    fight.eventType === FIGHT_AT_ELEMENT
      ? [TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, fight.elementId)?.name]
      : [];
  const isDefence = !attacked && site.length > 0;
  const names = page === LogPage.OWN ? [opponent.name] : [subject.name, opponent.name];
  // Texts for the defender insert the name of the element before the name of the attacker.
  const values = isDefence ? [...names.slice(0, -1), ...site, opponent.name] : [...names, ...site];
  return {
    text: TemplateReader.getLanguageById2(texts[fight.eventType - 1] ?? 0, ...values),
    won: num(fight.winPlayerUid) === subject.uid,
  };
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

  private ShowInfoIdx(): void {
    const { shownPage } = this;
    this.fights = ResouMapData.EventLog.filter(
      (fight) =>
        shownPage === LogPage.ALL ||
        sides(fight).some(({ uid, faction }) =>
          shownPage === LogPage.OWN ? uid === CharData.playerUid : ResouMapData.IsSameLegion(faction),
        ),
    );
    this.view.setPage('c_none', this.fights.length || Requests.isOpen(LOG) ? 0 : 1);
    this.view.getChild('list_Info').numItems = this.fights.length;
    this.view.getChild('list_Info').scrollToView(0);
  }

  private showFight(index: number, row: UiOf<'Resource/RMapMemorabilia.list_Info_item'>): void {
    const fight = this.fights[index];
    const { text, won } = describeFight(fight, this.shownPage);
    row.setPage('row', index % 2);
    row.setPage('status', won ? 0 : 1);
    row.getChild('text_info').text = text;
    row.getChild('text_pos').text = fight.coordinate;
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(num(fight.createTime) / 1000, TimeUtil.ymd_hms);
  }
}
