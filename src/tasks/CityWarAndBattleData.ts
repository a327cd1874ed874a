import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import type { QF_Window } from '../ui/framework/QF_Window';
import { CommonRankingItem } from '../ui/widgets/CommonRankingItem';
import { KILL_TASKS, KillKind } from './killTasks';

const ON_FIELD_MAP_TEXT = 110227;
const REWARDS_TEXT = 105637;

type DayRecord = Messages['ProtoMission.DayMiss'];
type Places = Messages['ProtoMission.DayMissRank'][];

/** The player's kills today and the rewards that he has claimed for them. */
export class CityWarAndBattleData {
  rank = 0;
  citywarScore = 0;
  battlefieldScore = 0;
  citywarIndex = '';
  battlefieldIndex = '';
  citywarRankData: Places = [];
  battlefieldRankData: Places = [];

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

  add({ type, index }: Reply<'ProtoMission_MissionGetDayMissRewardReq'>): void {
    const list = KILL_TASKS[type as KillKind]?.taken;
    if (list) this[list] += `,${index}`;
  }

  /** Opens the ranking that the server has sent. */
  upDate({ type, dayMissRank }: Reply<'ProtoMission_MissionGetDayMissRankReq'>): void {
    const kind = KILL_TASKS[type as KillKind];
    if (!kind) return;
    this[kind.ranking] = dayMissRank;
    const text = (id: TextId) => TemplateReader.getLanguageById(id);
    openPanel(
      PanelManageIdx.COMMON_RANKING,
      {
        aryTitle: [
          text(Text.RANK) + (type === KillKind.FIELD_MAP ? text(ON_FIELD_MAP_TEXT) : ''),
          text(Text.NAME),
          text(kind.killsText),
          text(REWARDS_TEXT),
        ],
        aryItem: dayMissRank.map(({ playerName, killNum, rank }) =>
          Object.assign(new CommonRankingItem(), {
            aryParam: [playerName, String(killNum), TemplateReader.getRankAward(kind.award, rank)],
          }),
        ),
        nOwnRank: this.rank,
      },
      Callback.of(null, (window: QF_Window | null) => window?.setTitle({ nLanguageID: kind.titleText })),
    );
  }
}
