import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { PanelManage } from '../../ui/framework/PanelManage';
import { ActivityKXBlueVip } from './ActivityKXBlueVip';
import { ActivityKXHallMain } from './ActivityKXHallMain';
import { ActivityPlantformFuli } from './ActivityPlantformFuli';
import { ActivityPlantformShare } from './ActivityPlantformShare';
import { ActivitySDKChat } from './ActivitySDKChat';
import { ActivitySDKFuli } from './ActivitySDKFuli';
import { ActivitySDKKX } from './ActivitySDKKX';
import { ActivitySupVip } from './ActivitySupVip';
import { ActivityWeiDuan } from './ActivityWeiDuan';
import { PlantformThreeChannel } from './PlantformThreeChannel';

const parentID = PanelManageLayer.POPUPLAYER;

PanelManage.initPanelObject.push(
  {
    name: PanelManageIdx.ACTIVITY_KX_BLUEVIP,
    className: 'ActivityKXBlueVip',
    _class: ActivityKXBlueVip,
    resName: ['PlatformActivitiesKX'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_KX_HALL,
    className: 'ActivityKXHallMain',
    _class: ActivityKXHallMain,
    resName: ['PlatformActivitiesKX'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_SDK_FULI,
    className: 'ActivitySDKFuli',
    _class: ActivitySDKFuli,
    resName: ['GiftVarn'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_PLANTFORM_FULI,
    className: 'ActivityPlantformFuli',
    _class: ActivityPlantformFuli,
    resName: ['PlatformWelfare'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_PLANTFORM_SHARE,
    className: 'ActivityPlantformShare',
    _class: ActivityPlantformShare,
    resName: ['PlatformWelfare'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_SDK_CHAT,
    className: 'ActivitySDKChat',
    _class: ActivitySDKChat,
    resName: ['PlatformWelfare'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_SDK_KX,
    className: 'ActivitySDKKX',
    _class: ActivitySDKKX,
    resName: ['PlatformWelfare'],
    parentID,
  },
  {
    name: PanelManageIdx.PLAT_THREE_CHANNEL,
    className: 'PlantformThreeChannel',
    _class: PlantformThreeChannel,
    resName: ['PlatformWelfare'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_SUP_VIP,
    className: 'ActivitySupVip',
    _class: ActivitySupVip,
    resName: ['Common'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_WEIDUAN,
    className: 'ActivityWeiDuan',
    _class: ActivityWeiDuan,
    resName: ['WeiDuan'],
    parentID,
  },
);
