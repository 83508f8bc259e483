/** The test ids of a question whose four parts share a prefix. */
export const confirmTestIds = (prefix: string) => ({
  confirmTestId: `${prefix}-confirm`,
  cancelTestId: `${prefix}-cancel`,
  titleTestId: `${prefix}-title`,
  descriptionTestId: `${prefix}-description`,
});
