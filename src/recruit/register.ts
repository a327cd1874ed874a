import { addHandlers, addHooks } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { PanelManage } from '../ui/framework/PanelManage';
import { PubLogic } from './PubLogic';
import { PubMain } from './PubMain';

const { PANELLAYER } = PanelManageLayer;

addHandlers({
  ProtoHero_HeroGetRecruitInfoReq: PubLogic.recvRecruitInfo,
  ProtoHero_HeroGetGenRecruitReq: PubLogic.recvHeroGetGenRecruitResp,
  ProtoHero_HeroGoldOneRecruitReq: PubLogic.recvHeroGoldOneRecruitResp,
  ProtoHero_HeroGoldTenRecruitReq: PubLogic.recvHeroGoldTenRecruitResp,
  ProtoHero_HeroWgbyRecruitReq: PubLogic.recvActivityRecruit,
  ProtoHero_HeroSetWishReq: PubLogic.recvWishReq,
  ProtoHero_HeroOptionalHeroReq: PubLogic.recvOptionalHero,
  ProtoPlayer_PlayerRecruitLevelInfoReq: PubLogic.recvRecruitLevelReq,
  ProtoPlayer_PlayerRecruitLevelRewardReq: PubLogic.recvRecruitLevelReward,
});
addHooks({ PubLogic: () => PubLogic.inst });

PanelManage.initPanelObject.push(
  { name: PanelManageIdx.PUB_DLG, className: 'PubMain', _class: PubMain, resName: ['Pub', 'Common', 'Head', 'Guide'], parentID: PANELLAYER },
);
