package app.tandry.backupcrypto

import android.util.Base64
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import javax.crypto.SecretKeyFactory
import javax.crypto.spec.PBEKeySpec

/** Derives the encryption key of a backup. In JavaScript, this takes many seconds. Requires Android 8. */
class BackupCryptoModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("TandryBackupCrypto")

    // Parameters and result are base64. The decoded password is UTF-8.
    AsyncFunction("deriveBackupKey") { password: String, salt: String ->
      val characters = String(Base64.decode(password, Base64.DEFAULT), Charsets.UTF_8).toCharArray()
      val spec = PBEKeySpec(characters, Base64.decode(salt, Base64.DEFAULT), 210_000, 256)
      val key = SecretKeyFactory.getInstance("PBKDF2WithHmacSHA256").generateSecret(spec).encoded
      Base64.encodeToString(key, Base64.NO_WRAP)
    }
  }
}
