/*
 * Adds the popup windows for channel activities to the panel framework as a side effect of being
 * imported. Each entry ties a number from `PanelManageIdx` to a class name and the resources it
 * uses, and all of them share one parent layer. The resulting constant also supplies the types
 * that are merged into the framework's list of panels.
 */
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';

const parentID = PanelManageLayer.POPUPLAYER;

/**
 * The import is wrapped in a function, so the code of the windows is not loaded with this module
 * but when the function is called.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.ACTIVITY_KX_BLUEVIP,
    _class: 'ActivityKXBlueVip',
    resName: ['PlatformActivitiesKX'],
    parentID,
  },
  { name: PanelManageIdx.ACTIVITY_KX_HALL, _class: 'ActivityKXHallMain', resName: ['PlatformActivitiesKX'], parentID },
  { name: PanelManageIdx.ACTIVITY_SDK_FULI, _class: 'ActivitySDKFuli', resName: ['GiftVarn'], parentID },
  {
    name: PanelManageIdx.ACTIVITY_PLANTFORM_FULI,
    _class: 'ActivityPlantformFuli',
    resName: ['PlatformWelfare'],
    parentID,
  },
  {
    name: PanelManageIdx.ACTIVITY_PLANTFORM_SHARE,
    _class: 'ActivityPlantformShare',
    resName: ['PlatformWelfare'],
    parentID,
  },
  { name: PanelManageIdx.ACTIVITY_SDK_CHAT, _class: 'ActivitySDKChat', resName: ['PlatformWelfare'], parentID },
  { name: PanelManageIdx.ACTIVITY_SDK_KX, _class: 'ActivitySDKKX', resName: ['PlatformWelfare'], parentID },
  { name: PanelManageIdx.PLAT_THREE_CHANNEL, _class: 'PlantformThreeChannel', resName: ['PlatformWelfare'], parentID },
  { name: PanelManageIdx.ACTIVITY_SUP_VIP, _class: 'ActivitySupVip', resName: ['Common'], parentID },
  { name: PanelManageIdx.ACTIVITY_WEIDUAN, _class: 'ActivityWeiDuan', resName: ['WeiDuan'], parentID },
);

/**
 * Exists only for the type checker and adds nothing at run time.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
