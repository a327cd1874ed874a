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

/** By kind of fight: on the way, at a site, out of an ambush. */
const ALL: TextId[] = [801001, 801002, 801003];
const I_ATTACKED: TextId[] = [801004, 801005, 801007];
const ATTACKED_ME: TextId[] = [801011, 801006, 801008];
const WE_ATTACKED: TextId[] = [801001, 801002, 801003];
const ATTACKED_US: TextId[] = [801012, 801009, 801010];
const AT_A_SITE = 2;
const EVERYBODY = 0;
const MINE = 1;
const OURS = 2;

const sides = (fight: Fight) => [
  { uid: num(fight.playerUid1), name: fight.playerName1, faction: fight.factionId1 },
  { uid: num(fight.playerUid2), name: fight.playerName2, faction: fight.factionId2 },
];

/** What a line of the log says in a view, and whether the side that it is told for has won. */
function tellFight(fight: Fight, view: number): { text: string; won: boolean } {
  const [one, two] = sides(fight);
  const isAttacker = ({ uid }: typeof one) => uid === num(fight.attackPlayerUid);
  const isOurs = ({ faction }: typeof one) => ResouMapData.IsSameLegion(faction);
  const own = (view === MINE ? one.uid === CharData.playerUid : view === OURS ? isOurs(one) : isAttacker(one))
    ? one
    : two;
  const other = own === one ? two : one;
  const attacked = isAttacker(own);
  const texts =
    view === EVERYBODY
      ? ALL
      : view === MINE
        ? attacked
          ? I_ATTACKED
          : ATTACKED_ME
        : attacked
          ? WE_ATTACKED
          : ATTACKED_US;
  const site =
    fight.eventType === AT_A_SITE
      ? [TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, fight.elementId)?.name]
      : [];
  const isDefence = !attacked && site.length > 0;
  const names = view === MINE ? [other.name] : [own.name, other.name];
  // Whoever was attacked reads the place before the attacker.
  const values = isDefence ? [...names.slice(0, -1), ...site, other.name] : [...names, ...site];
  return {
    text: TemplateReader.getLanguageById2(texts[fight.eventType - 1] ?? 0, ...values),
    won: num(fight.winPlayerUid) === own.uid,
  };
}

/** The fights on the treasure map. */
export class RMapMemorabilia extends QF_Window<'Resource/RMapMemorabilia'> {
  private fights: Fight[] = [];

  constructor() {
    super('Resource/RMapMemorabilia');
    this.view.getChild('list_Info').setRenderer(this, this.showFight);
    this.view.getController('c_butn').on('change', this, this.ShowInfoIdx);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.setPage('c_butn', EVERYBODY);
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
        shownView === EVERYBODY ||
        sides(fight).some(({ uid, faction }) =>
          shownView === MINE ? uid === CharData.playerUid : ResouMapData.IsSameLegion(faction),
        ),
    );
    this.view.setPage('c_none', this.fights.length ? 0 : 1);
    this.view.getChild('list_Info').numItems = this.fights.length;
    this.view.getChild('list_Info').scrollToView(0);
  }

  private showFight(index: number, row: UiOf<'Resource/RMapMemorabilia.list_Info_item'>): void {
    const fight = this.fights[index];
    const { text, won } = tellFight(fight, this.shownView);
    row.setPage('row', index % 2);
    row.setPage('status', won ? 0 : 1);
    row.getChild('text_info').text = text;
    row.getChild('text_pos').text = fight.coordinate;
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(num(fight.createTime) / 1000, TimeUtil.ymd_hms);
  }
}
