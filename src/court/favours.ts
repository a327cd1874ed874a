import { rankName } from '../core/names';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { CityData } from '../worldmap/CityData';
import { MinisterLogic } from './MinisterLogic';
import { PalaceData } from './PalaceData';
import { KingGift, PalaceLogic } from './PalaceLogic';

const ASK = 1106093;
const HAD_ONE = 1106056;
const HIGHEST = 1106091;
const HAD_ALL = 1106092;
const LEFT_POST = 1106097;

export interface Officer {
  playerUid: number;
  name: string;
  /** His officer rank. */
  rank: number;
  /** Favours that he has ever had. */
  allGt: number;
}

/** The king raises an officer by one rank, once he has said yes; or he hears why he cannot. */
export function offerFavour({ playerUid, name, rank, allGt }: Officer): void {
  const next = TemplateReader.getCityOfficerLevelNextTemplateById(rank);
  const serves = MinisterLogic.inst.getMinisterDataByPlayerUID(playerUid) || CityData.inst.getOfficerInfo(playerUid);
  if (!serves) prompt(LEFT_POST);
  else if (!PalaceData.inst.GraceData.isGrace(playerUid)) prompt(HAD_ONE);
  else if (!next) prompt(HIGHEST, rankName(rank));
  else if (allGt >= numberSetting(Setting.MOST_FAVOURS)) prompt(HAD_ALL, name, allGt);
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 1,
      content: TemplateReader.getLanguageById2(ASK, name, rankName(rank), next.name),
      okHandler: Callback.of(null, () => PalaceLogic.sendCityPosKingGift(KingGift.FAVOUR, String(playerUid))),
    });
}
