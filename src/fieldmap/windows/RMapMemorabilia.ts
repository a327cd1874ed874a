import { GameEventManager } from '../../core/GameEventManager';
import { num } from '../../core/num';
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

type Fight = Messages['ProtoQinHuangTreasure.EventLog'];

/** Texts of log entries, by kind of fight: on the way, at an element, out of an ambush. */
const ALL_TEXTS: TextId[] = [801001, 801002, 801003];
const OWN_ATTACK_TEXTS: TextId[] = [801004, 801005, 801007];
const OWN_DEFENCE_TEXTS: TextId[] = [801011, 801006, 801008];
const LEGION_ATTACK_TEXTS: TextId[] = [801001, 801002, 801003];
const LEGION_DEFENCE_TEXTS: TextId[] = [801012, 801009, 801010];
const FIGHT_AT_ELEMENT = 2;
/** Pages of the controller `c_butn`. */
const ALL_FIGHTS = 0;
const OWN_FIGHTS = 1;
const LEGION_FIGHTS = 2;

const sides = (fight: Fight) => [
  { uid: num(fight.playerUid1), name: fight.playerName1, faction: fight.factionId1 },
  { uid: num(fight.playerUid2), name: fight.playerName2, faction: fight.factionId2 },
];

/** Text of a log entry on a page, and whether the side from whose view it is written has won. */
function describeFight(fight: Fight, view: number): { text: string; won: boolean } {
  const [first, second] = sides(fight);
  const isAttacker = ({ uid }: typeof first) => uid === num(fight.attackPlayerUid);
  const isOurs = ({ faction }: typeof first) => ResouMapData.IsSameLegion(faction);
  const subject = (
    view === OWN_FIGHTS ? first.uid === CharData.playerUid : view === LEGION_FIGHTS ? isOurs(first) : isAttacker(first)
  )
    ? first
    : second;
  const other = subject === first ? second : first;
  const attacked = isAttacker(subject);
  const texts =
    view === ALL_FIGHTS
      ? ALL_TEXTS
      : view === OWN_FIGHTS
        ? attacked
          ? OWN_ATTACK_TEXTS
          : OWN_DEFENCE_TEXTS
        : attacked
          ? LEGION_ATTACK_TEXTS
          : LEGION_DEFENCE_TEXTS;
  const site =
    fight.eventType === FIGHT_AT_ELEMENT
      ? [TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, fight.elementId)?.name]
      : [];
  const isDefence = !attacked && site.length > 0;
  const names = view === OWN_FIGHTS ? [other.name] : [subject.name, other.name];
  // Texts for the defender name the place before the attacker.
  const values = isDefence ? [...names.slice(0, -1), ...site, other.name] : [...names, ...site];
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
    this.view.setPage('c_butn', ALL_FIGHTS);
    this.ShowInfoIdx();
    GameEventManager.onMsg(Proto.API.ProtoQinHuangTreasure_TreasureGetEventLogReq, this, this.ShowInfoIdx);
    ResouMapLogic.sendEventLog();
    return true;
  }

  private get shownView(): number {
    return this.view.getController('c_butn').selectedIndex;
  }

  private ShowInfoIdx(): void {
    const { shownView } = this;
    this.fights = ResouMapData.EventLog.filter(
      (fight) =>
        shownView === ALL_FIGHTS ||
        sides(fight).some(({ uid, faction }) =>
          shownView === OWN_FIGHTS ? uid === CharData.playerUid : ResouMapData.IsSameLegion(faction),
        ),
    );
    this.view.setPage('c_none', this.fights.length ? 0 : 1);
    this.view.getChild('list_Info').numItems = this.fights.length;
    this.view.getChild('list_Info').scrollToView(0);
  }

  private showFight(index: number, row: UiOf<'Resource/RMapMemorabilia.list_Info_item'>): void {
    const fight = this.fights[index];
    const { text, won } = describeFight(fight, this.shownView);
    row.setPage('row', index % 2);
    row.setPage('status', won ? 0 : 1);
    row.getChild('text_info').text = text;
    row.getChild('text_pos').text = fight.coordinate;
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(num(fight.createTime) / 1000, TimeUtil.ymd_hms);
  }
}
