import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import type { QF_Window } from '../ui/framework/QF_Window';
import { CommonRankingItem } from '../ui/widgets/CommonRankingItem';
import { KILL_TASKS } from './killTasks';
import { KillKind } from './KillKind';

const ON_FIELD_MAP_TEXT = 110227;
const REWARDS_TEXT = 105637;

type DayRecord = Messages['ProtoMission.DayMiss'];
type Places = Messages['ProtoMission.DayMissRank'][];

/** Shows each player with his kills and the reward for his place. */
const rankingRows = (places: Places, award: (typeof KILL_TASKS)[KillKind]['award']) =>
  places.map(({ playerName, killNum, rank }) =>
    Object.assign(new CommonRankingItem(), {
      aryParam: [playerName, String(killNum), TemplateReader.getRankAward(award, rank)],
    }),
  );

/** The player's kills today and the rewards that he has claimed for them. */
export class CityWarAndBattleData {
  /** The player's place in the ranking that he has opened last. */
  rank = 0;
  citywarScore = 0;
  battlefieldScore = 0;
  /** Ids of the claimed rewards for kills in city wars, joined by ",". */
  citywarIndex = '';
  /** The same for kills on the field map. */
  battlefieldIndex = '';
  citywarRankData: Places = [];
  battlefieldRankData: Places = [];

  /** Takes over the day from the server. Without `day`, a new day begins. */
  init(day?: DayRecord): void {
    this.initRank(day);
    this.citywarScore = day?.warScore ?? 0;
    this.battlefieldScore = day?.qhScore ?? 0;
    this.citywarIndex = day?.warIndex ?? '';
    this.battlefieldIndex = day?.qhIndex ?? '';
  }

  initRank(day?: DayRecord): void {
    this.rank = day?.rank ?? 0;
  }

  /** Remembers a claimed reward. */
  add({ type, index: goalId }: Reply<'ProtoMission_MissionGetDayMissRewardReq'>): void {
    const { taken } = KILL_TASKS[type as KillKind];
    this[taken] += `,${goalId}`;
  }

  /** Opens the ranking by today's kills, which the server has sent. */
  upDate({ type, dayMissRank: places }: Reply<'ProtoMission_MissionGetDayMissRankReq'>): void {
    const { ranking: rankingField, killsText, titleText, award } = KILL_TASKS[type as KillKind];
    this[rankingField] = places;
    const text = (id: TextId) => TemplateReader.getLanguageById(id);
    const rankTitle = text(Text.RANK) + (type === KillKind.FIELD_MAP ? text(ON_FIELD_MAP_TEXT) : '');
    openPanel(
      PanelManageIdx.COMMON_RANKING,
      {
        aryTitle: [rankTitle, text(Text.NAME), text(killsText), text(REWARDS_TEXT)],
        aryItem: rankingRows(places, award),
        // The player's own place, which `initRank` has just read from the same reply.
        nOwnRank: this.rank,
      },
      Callback.of(null, (window: QF_Window | null) => window?.setTitle({ nLanguageID: titleText })),
    );
  }
}
