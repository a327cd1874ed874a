import { addHandlers, addHooks } from '../core/features';
import { BuffLogic } from './BuffLogic';
import { CharData } from './CharData';
import { HBuffLogic } from './HBuffLogic';
import { MilitaryLogic } from './MilitaryLogic';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { PlayerLogic } from './PlayerLogic';
import { PropertySLogic } from './PropertySLogic';
import { ReputationLogic } from './ReputationLogic';

addHandlers({
  ProtoPlayer_PlayerSyncLocalAttrReq: PlayerLogic.recvSyncLocalAttr,
  ProtoPlayer_PlayerMountUpStarReq: PlayerLogic.recvUpStar,
  ProtoPlayer_PlayerUpgradeZhanguReq: PlayerLogic.recvUpgradeZhangu,
  ProtoPlayer_PlayerGetZhanguAddPowerReq: PlayerLogic.recvZhanguPower,
  ProtoPlayer_PlayerWushengUpgradeReq: PlayerLogic.recvWuShengUpgrade,
  ProtoPlayer_PlayerChangeMountReq: PlayerLogic.recvChangeMount,
  ProtoPlayer_PlayerMountUpRankReq: PlayerLogic.recvMountUpRank,
  ProtoPlayer_PlayerMountUpSkillReq: PlayerLogic.recvMountUpSkill,
  ProtoPlayer_PlayerAntiAddictionReq: PlayerLogic.getAntiAddiction,
  ProtoPlayer_PlayerAccumulateReq: PlayerLogic.recvPlayerAccumulateDt,
  ProtoPlayer_PlayerGetDiamondInfoReq: PlayerLogic.recvPlayerGetDiamondInfo,
  ProtoPlayer_PlayerFunctionLvRewardReq: PlayerLogic.recvPlayerFunctionLvReward,
  ProtoPlayer_PlayerGetFunctionRewardReq: PlayerLogic.recvPlayerGetFunctionRewardResp,
  ProtoPlayer_PlayerGetComRwdSignReq: PlayerLogic.recvPlayerComRwdSign,
  ProtoPlayer_PlayerBindPhoneRewardReq: PlayerLogic.recvPlayerBindPhoneRewardResp,
  ProtoPlayer_PlayerFreeBoxInfoReq: PlayerLogic.recvFreeBox,
  ProtoPlayer_PlayerGetFreeBoxReq: PlayerLogic.recvGetFreeBox,
  ProtoPlayer_PlayerGetActivateBuildingSkinsReq: PlayerLogic.recvBuildSkins,
  ProtoPlayer_PlayerTreasureStatusReq: PlayerLogic.recvReturnQinHuangTreasureStatus,
});

addHooks({
  CharData, PlayerLogic, ReputationLogic, BuffLogic, HBuffLogic,
  MilitaryLogic: () => MilitaryLogic.inst, PlayerHeadFrameLogic: () => PlayerHeadFrameLogic.inst, PropertySLogic: () => PropertySLogic.inst,
});
