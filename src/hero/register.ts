import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanelRecord } from '../core/panelRecords';
import { PanelManage } from '../ui/framework/PanelManage';
import { CampData } from './CampData';
import { CampLogic } from './CampLogic';
import { ComHero } from './ComHero';
import { CommonBattleTeamData } from './CommonBattleTeamData';
import { HeroData } from './HeroData';
import { HeroLogic } from './HeroLogic';
import { HeroTeam } from './HeroTeam';
import { HeroTeamLogic } from './HeroTeamLogic';
import { HeroTeamParam } from './HeroTeamParam';

Object.assign(ManageBasis.classes, { CampData, ComHero, CommonBattleTeamData, HeroData, HeroLogic, HeroTeam, HeroTeamLogic });

addHandlers({
  ProtoCampaign_CampaignBatsetupReq: HeroTeamLogic.recvSaveHeroTeam,
  ProtoCityWar_CityWarReviveHeroReq: HeroTeamLogic.recvRebirth,
  ProtoHero_HeroGetHeroInfoReq: HeroLogic.recvGetHeroInfo,
  ProtoHero_HeroUpdateInfoReq: HeroLogic.recvUpdateInfo,
  ProtoHero_HeroUpdatePropReq: HeroData.setHeroUpProps,
  ProtoHero_HeroNewHeroReq: HeroLogic.recvNewHero,
  ProtoBarracks_BarracksGetSoldierInfoReq: CampLogic.recvSoldierInfo,
  ProtoBarracks_BarracksUpdateSoldierReq: CampLogic.recvUpdateSoldier,
});
addHooks({ HeroData, HeroLogic, CampLogic, CampData: () => CampData.inst });

PanelManage.initPanelObject.push({
  name: PanelManageIdx.HERO_TEAM_WND, className: 'HeroTeam', _class: HeroTeam, resName: ['HeroTeam', 'Common', 'Head'], parentID: PanelManageLayer.PANELLAYER,
});
addPanelRecord('HeroTeamParam', () => new HeroTeamParam());
