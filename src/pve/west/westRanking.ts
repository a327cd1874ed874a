/*
 * Turns the ranking of the western campaign into rows for the common ranking window. Server
 * entries become InstanceZSXYRankData, and openWestRanking lays them out by position, filling up
 * with empty rows. The listed rows and the player's own row go through rankingRow, which adds the
 * reward for the rank.
 */
import { GameDataConfig } from '../../core/GameDataConfig';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { Messages } from '../../generated/proto/messages';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';

const PAGE = 5;
/**
 * Four titles, but a row carries three values: its rank is not among them.
 */
const COLUMNS = [Text.RANK, Text.NAME, 920002, 105215] as const;
const DEFAULT_ROWS = 20;

/** A player's entry in the ranking of the western campaign. */
export class InstanceZSXYRankData {
  readonly playerUID: number;
  readonly rank: number;
  readonly name: string;
  /** The sum of the player's best stars in all stages (battles). */
  readonly maxPass: number;
  readonly strHead: string;
  readonly strLegionFlagName: string;
  readonly nKXBlueStr: string;

  constructor({
    playerUid,
    ranking,
    name,
    hstar,
    headFrame,
    armyName,
    kxBlue,
  }: Messages['ProtoCampaign.FbWestRankUser']) {
    // Only the uid is converted; the other fields are taken over as they come.
    this.playerUID = num(playerUid);
    this.rank = ranking;
    this.name = name;
    this.maxPass = hstar;
    this.strHead = headFrame;
    this.strLegionFlagName = armyName;
    this.nKXBlueStr = kxBlue;
  }
}

interface WestRanking {
  aryRank: readonly InstanceZSXYRankData[];
  /** The player's place; 0 for none. */
  ownRank: number;
  /**
   * Null leaves the star text of the player's own row empty.
   */
  ownRankInfo: InstanceZSXYRankData | null;
}

/** Opens the ranking of the western campaign. Ranks that nobody holds yet are listed with their rewards. */
export function openWestRanking({ aryRank, ownRank, ownRankInfo }: WestRanking): void {
  // `||` and not `??`, so that a setting of 0 also falls back to the default.
  const ranks = numberSetting(Setting.WEST_RANKS) || DEFAULT_ROWS;
  const ownStars = ownRankInfo ? String(ownRankInfo.maxPass) : '';
  openPanel(PanelManageIdx.COMMON_RANKING, {
    nType: PAGE,
    aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
    aryItem: Array.from({ length: ranks }, (_, i) => {
      // The place in `aryRank` decides the rank shown, not the entry's own `rank`, so the array
      // must be in order. With 3 entries and 20 ranks, rows 4 to 20 get empty texts, and entries
      // beyond the last rank are dropped.
      const { name = '', strLegionFlagName = '', strHead = '', maxPass: stars = '' } = aryRank[i] ?? {};
      // Without a name the text stays empty instead of becoming ",,".
      return rankingRow(i + 1, name && `${name},${strLegionFlagName},${strHead}`, String(stars));
    }),
    nOwnRank: ownRank,
    pOwnItem: rankingRow(ownRank, `${CharData.charName},${LegionData.inst.legionFlagName}`, ownStars),
  });
}

/** `player` is "name,legion flag,portrait". */
const rankingRow = (rank: number, player: string, stars: string) => ({
  aryParam: [player, stars, TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_40, rank)],
});
