import mongoose from "mongoose";

/** The error of a failed validation, for a rule that no field validator can express. */
export function invalidFields(
  fields: readonly string[],
  message: string,
): mongoose.Error.ValidationError {
  const error = new mongoose.Error.ValidationError();
  for (const path of fields) {
    error.addError(path, new mongoose.Error.ValidatorError({ path, message }));
  }
  return error;
}
