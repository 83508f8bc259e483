/** False while an `AdminNumberInput` of the form shows a text that it refuses. */
export const areNumbersValid = (values: object): boolean => !Object.values(values).some(Number.isNaN);
