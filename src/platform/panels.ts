export { AntiaddictionTips } from './AntiaddictionTips';
export { ComCodeShow } from './ComCodeShow';
export { ComExternalWeb } from './ComExternalWeb';
export { ComUserAgreement } from './ComUserAgreement';
export { ComWellComment } from './ComWellComment';
export { CustomerService } from './CustomerService';
export { FollowGifts } from './FollowGifts';
export { SDKShowPayErweima } from './SDKShowPayErweima';
