export { GuideDialogMask } from './GuideDialogMask';
export { GuideDialogTalk } from './GuideDialogTalk';
export { GuideDialogVideo } from './GuideDialogVideo';
export { GuideInputName } from './GuideInputName';
