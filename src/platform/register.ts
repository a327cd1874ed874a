import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { ActivitySdkNewLogic } from './ActivitySdkNewLogic';
import { CustomerServiceLogic } from './CustomerServiceLogic';

ManageBasis.classes.ActivitySdkNewLogic = ActivitySdkNewLogic;

addHandlers({ ProtoPlayer_PlayerSendSpecialInfoByTypeReq: ActivitySdkNewLogic.recvSpecialInfoByType });

addHooks({ CustomerServiceLogic });
