/*
 * Importing this code connects rankings, profiles and player comparisons to the game. Replies
 * about a player go to `OtherPlayerDataLogic`, and those about a hero or troop to the functions of
 * `viewBelongings`, which open their panels themselves. The three windows load their classes
 * through a dynamic import, by the export name in `_class`.
 */
import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { PlayerInfosData } from './PlayerInfosData';
import { TotalRankShowData } from './TotalRankShowData';
import { recvViewHeroInfo, recvViewSoldierInfo } from './viewBelongings';

addHandlers({
  ProtoPlayer_PlayerOtherPlayerInfoReq: OtherPlayerDataLogic.recvOtherPlayerInfo,
  ProtoPlayer_PlayerComparePlayerReq: OtherPlayerDataLogic.recvPlayerCompare,
  ProtoHero_HeroGetOtherPlayerHeroInfoReq: recvViewHeroInfo,
  ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq: recvViewSoldierInfo,
});
addHooks({ OtherPlayerDataLogic });

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;

const panels = addPanels(
  () => import('./peoplePanels'),
  {
    name: PanelManageIdx.TOTAL_RANK,
    _class: 'TotalRank',
    resName: ['Rank', 'Common', 'Head'],
    parentID: PANELLAYER,
    // Creates a new record on each call, so the tab chosen in one record can't leak into another.
    record: () => new TotalRankShowData(),
  },
  {
    name: PanelManageIdx.COMMON_PLAYER_INFORMATION,
    _class: 'PlayerInfos',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new PlayerInfosData(),
  },
  {
    name: PanelManageIdx.PLAYER_CPMPARE,
    _class: 'PlayerInfosCompare',
    resName: ['PlayerHead', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
);

/**
 * Adds the panels above to the shared `PanelTypes` by declaration merging, so their types follow
 * the `addPanels` call.
 */
declare module '../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
