import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { CampData } from './CampData';
import { CampLogic } from './CampLogic';
import { ComHero } from './ComHero';
import { CommonBattleTeamData } from './CommonBattleTeamData';
import { HeroData } from './HeroData';
import { HeroLogic } from './HeroLogic';
import { HeroTeam } from './HeroTeam';
import { HeroTeamLogic } from './HeroTeamLogic';

Object.assign(ManageBasis.classes, { CampData, ComHero, CommonBattleTeamData, HeroData, HeroLogic, HeroTeam, HeroTeamLogic });

addHandlers({
  ProtoHero_HeroGetHeroInfoReq: HeroLogic.recvGetHeroInfo,
  ProtoHero_HeroUpdateInfoReq: HeroLogic.recvUpdateInfo,
  ProtoHero_HeroUpdatePropReq: HeroData.setHeroUpProps,
  ProtoHero_HeroNewHeroReq: HeroLogic.recvNewHero,
  ProtoBarracks_BarracksGetSoldierInfoReq: CampLogic.recvSoldierInfo,
  ProtoBarracks_BarracksUpdateSoldierReq: CampLogic.recvUpdateSoldier,
});
addHooks({ HeroData, HeroLogic, CampLogic, CampData: () => CampData.inst });
