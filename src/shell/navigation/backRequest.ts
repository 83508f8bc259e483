/** Sent to the window at a press of a phone's back button. Whoever deals with the press cancels it. */
export const NATIVE_BACK_REQUEST_EVENT = 'vesk:native-back-button-request';
